import { afterAll } from 'vitest'
import { startService } from '../server'

export type Fields = Record<string, string | number | (string | number)[]>
// Tests read the fields of a reply without checking their types first.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Body = any

/** Starts the service for the tests of one file. Returns functions that send requests as the app does. */
export async function startClient(scene = 'live') {
  const running = await startService({ port: 0, scene })
  afterAll(running.close)

  const body = async (reply: Response): Promise<Body> => {
    const text = await reply.text()
    return text && JSON.parse(text)
  }
  const get = async (path: string, fields: Fields = {}) =>
    body(await fetch(`${running.url}${path}?${encoded({ ...fields, l: 'json' })}`))
  const post = async (path: string, fields: Fields) =>
    body(await fetch(`${running.url}${path}`, { method: 'POST', body: encoded({ ...fields, l: 'json' }) }))
  const control = async (method: string, path: string, input?: object) =>
    body(
      await fetch(`${running.control}${path}`, {
        method,
        headers: { 'Content-Type': 'application/json' },
        body: input && JSON.stringify(input),
      }),
    )
  /** Signs in a member of the game and returns their token. */
  const signIn = async (user: string): Promise<string> => {
    const reply = await post(SIGN_IN, { email: `${user}@example.com`, password: PASSWORD })
    return reply.member.token
  }
  return { url: running.url, blog: running.blog, controls: running.control, get, post, control, signIn }
}

export const SIGN_IN = '/scripts/authenticate.cgi'
export const PASSWORD = 'birdie18'

function encoded(fields: Fields): URLSearchParams {
  return new URLSearchParams(
    Object.entries(fields).flatMap(([name, value]) => [value].flat().map((one) => [name, String(one)])),
  )
}
