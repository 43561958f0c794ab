/*
 * Checks how `ask` chooses between the server and the cached copy, and how answers affect the
 * app's online state. The stubbed `fetch` never answers by itself: it puts a function into
 * `answers`, and the test calls that with a reply and a status. A test must therefore wait until
 * the request has arrived there before it can answer. In between it can go offline or change the
 * member while the request is still open.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { openStore } from '@/app/stores/openStore'
import { installPhone } from '../../local/phone'
import { listen } from './events'
import { ask, Outdated, ServiceError, type Reply } from './request'

let answers: ((reply: unknown, status?: number) => void)[]

beforeEach(() => {
  answers = []
  vi.stubGlobal(
    'fetch',
    () =>
      new Promise<Response>((settle) =>
        answers.push((reply, status = 200) => settle(new Response(JSON.stringify(reply), { status }))),
      ),
  )
  useSettingsService().set('authid', 'rowan')
})

/**
 * The fields in `more` come last, so they replace the defaults. Another `key`, for example, asks
 * for a roster that has no cached copy.
 */
const question = (more: object = {}) => ({
  url: `${useSettingsService().apiUrl}/roster`,
  store: openStore('teams'),
  key: '/team/1501',
  emptyIf: ['no roster'],
  read: (reply: Reply) => ({ golfers: reply.golfers ?? 0 }),
  ...more,
})

/** Asks, answers the request with this reply, and returns the result. */
async function answered(reply: unknown, status?: number, more?: object) {
  const answer = ask(question(more))
  // Keeps a rejection during the wait below from being reported as unhandled. The returned promise
  // still rejects for the caller.
  answer.catch(() => {})
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  // Taking the function out brings the length back to 0, so one test can call `answered` several
  // times.
  answers.pop()!(reply, status)
  return answer
}

describe('a cached request', () => {
  it('is sent once for several callers, and not at all while the cached copy is fresh', async () => {
    const both = [ask(question()), ask(question())]
    await vi.waitFor(() => expect(answers).toHaveLength(1))
    // This answer stays in the list, so the length of 1 at the end proves that the last `ask` sent
    // nothing.
    answers[0]!({ golfers: 6 })
    expect(await Promise.all(both)).toEqual([{ golfers: 6 }, { golfers: 6 }])
    expect(await ask(question())).toEqual({ golfers: 6 })
    expect(answers).toHaveLength(1)
  })

  it('falls back on the cached copy when the server can’t be reached, but not when it refuses', async () => {
    await answered({ golfers: 6 })
    // Without `force` the fresh copy would be returned, no request would be sent, and the wait in
    // `answered` would fail.
    expect(await answered('', 503, { force: true })).toEqual({ golfers: 6 })
    const portal = '<title>Welcome to our hotel</title>'
    expect(await answered(portal, 200, { force: true })).toEqual({ golfers: 6 })
    expect(await answered(null, 200, { force: true })).toEqual({ golfers: 6 })
    // The same page as above, but nothing is cached for this key, so the failure reaches the
    // caller.
    await expect(answered(portal, 200, { key: '/team/1502' })).rejects.toThrow('Cannot access.')
    await expect(answered({ error: 'Access denied.' }, 200, { force: true })).rejects.toThrow(
      'Access denied.',
    )
    await expect(answered('', 503, { key: '/team/1502' })).rejects.toThrow('Cannot access.')
  })

  // "NO ROSTER set." matches the phrase "no roster" in `emptyIf` despite its capitals, so `read`
  // supplies the 0.
  it.each([
    ['an empty result', { error: 'NO ROSTER set.' }, { golfers: 0 }],
    ['a failure', { error: { content: 'Rosters are closed.' } }, new ServiceError('Rosters are closed.')],
    ['no reply at all', null, new ServiceError('Cannot access. Check network connection.')],
    ['no reply where none is needed', null, { golfers: 0 }, { mayBeEmpty: true }],
  ])('understands %s', async (_, reply, result, more?: object) => {
    const answer = answered(reply, 200, more)
    if (result instanceof Error) await expect(answer).rejects.toThrow(result.message)
    else expect(await answer).toEqual(result)
  })

  it('does not prove a connection if it was sent before the connection was lost', async () => {
    const settings = useSettingsService()
    const early = ask(question())
    await vi.waitFor(() => expect(answers).toHaveLength(1))
    settings.setOnline(false)
    answers.pop()!({ golfers: 6 })
    await early
    expect(settings.online).toBe(false)
    // The first answer is cached by now, so `force` is needed to send a request after the
    // connection was lost. Only that one proves the connection.
    await answered({ golfers: 6 }, 200, { force: true })
    expect(settings.online).toBe(true)
  })

  it('drops an answer that arrives after another member has signed in', async () => {
    const former = ask(question())
    await vi.waitFor(() => expect(answers).toHaveLength(1))
    useSettingsService().set('authid', 'imre')
    // Same address and key as the open request, yet it must not share that one, which was sent for
    // the former member.
    const own = ask(question())
    await vi.waitFor(() => expect(answers).toHaveLength(2))
    answers[0]!({ golfers: 1 })
    answers[1]!({ golfers: 2 })
    await expect(former).rejects.toBeInstanceOf(Outdated)
    expect(await own).toEqual({ golfers: 2 })
    // Nobody would answer a third request, so this line can finish only with a cached copy, and
    // that must be the new member's 2, not the late 1.
    expect(await ask(question())).toEqual({ golfers: 2 })
  })

  it('checks the member’s access before it returns a cached copy', async () => {
    await answered({ golfers: 6 })
    const check = () => {
      throw new ServiceError('Access denied.')
    }
    await expect(ask(question({ check }))).rejects.toThrow('Access denied.')
  })

  it('is sent with the member’s token even if the key store failed at launch', async () => {
    const phone = installPhone('google', { secure: { authid: 'tk-rowan' } })
    phone.fail('secure.get')
    // A new Pinia makes the settings start afresh while the key store still fails. The store is
    // mended only once they have started, so the token has to be read again later.
    setActivePinia(createPinia())
    await vi.waitFor(() => expect(useSettingsService().started).toBe(true))
    phone.mend('secure.get')
    // The spy passes calls on to the stub, so `answered` works as usual while the address is
    // recorded.
    const fetched = vi.spyOn(window, 'fetch')
    await answered({ golfers: 6 })
    expect(String(fetched.mock.calls[0]![0])).toContain('a=tk-rowan')
  })

  it('tells the app that it is online again when an answer arrives', async () => {
    const settings = useSettingsService()
    settings.started = true
    settings.setOnline(false)
    const back = vi.fn()
    listen('app:online', back)
    await answered({ golfers: 6 }, 200, { force: true })
    expect(back).toHaveBeenCalledOnce()
  })
})
