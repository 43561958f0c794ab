import { expect, it } from 'vitest'
import { playAs } from '../../../../tests/playAs'
import { useBoxscoreService } from './BoxscoreService'
import { findTournament } from './findTournament'

it('shows the points of its own week, even if the server sends no golfers', async () => {
  const { world, replies } = await playAs('rowan', '1501')
  const id = world.periods[10]!.tournaments[0]!
  const { event } = await useBoxscoreService().getEvent(id, 11)
  useBoxscoreService().clearCache()
  replies[`/schedule/11/${id}`] = { event }

  const { golfers } = await findTournament(id, { week: 11 })
  const { boxscore } = await useBoxscoreService().getBoxscore(11)
  const scored = boxscore!.team.flatMap(({ roster }) => roster!.map(({ player }) => player!))
  const points = (list: typeof scored) =>
    Object.fromEntries(list.map(({ id, total, headline, stats }) => [id, { total, headline, stats }]))
  expect(points(golfers)).toEqual(points(scored))
})
