import { existsSync } from 'node:fs'
import type { Route } from '../types'

const AREAS = [
  'pages',
  'signin',
  'account',
  'location',
  'push',
  'contact',
  'bucks',
  'updates',
  'ads',
  'photos',
  'game',
  'players',
  'schedule',
  'boxscore',
  'live',
  'standings',
  'trades',
  'orders',
  'registration',
  'messages',
  'news',
]

const found = AREAS.filter((area) => existsSync(new URL(`./${area}.ts`, import.meta.url)))
export const routes: Route[] = (
  await Promise.all(
    found.map((area) =>
      import(new URL(`./${area}.ts`, import.meta.url).href).catch((problem) => {
        console.error(`${area}: ${problem.message}`)
        return { routes: [] }
      }),
    ),
  )
).flatMap((area) => area.routes)
