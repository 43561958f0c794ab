import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { installPhone } from '../../local/phone'
import { useHttpService, type Params } from './HttpService'

let sent: { address: string; body: unknown; headers: Record<string, string> }

beforeEach(async () => {
  installPhone('google')
  vi.stubGlobal('fetch', async (address: string, { body, headers }: RequestInit) => {
    sent = { address, body, headers: headers as Record<string, string> }
    return new Response('{"current": "2026-06-12 14:05:00"}')
  })
  const settings = useSettingsService()
  await vi.waitUntil(() => settings.started)
  settings.set('authid', 'tk5001x')
})

const identity = (token = 'tk5001x') =>
  `appid=com.qorvanta.golf.razevivez&a=${token}&originated=QOR&version=23.08.23-google&l=json`

describe('a request for the game’s own hosts', () => {
  it.each<[name: string, data: Params, query: string]>([
    [
      'adds the ids of app and member after its own parameters',
      { game: 40, teamid: 7 },
      `game=40&teamid=7&${identity()}`,
    ],
    ['repeats the name of a list', { playerid: [5, 9] }, `playerid=5&playerid=9&${identity()}`],
    ['leaves out null, sends empty texts', { x: null, y: undefined, z: '' }, `z=&${identity()}`],
    ['encodes special characters', { name: 'Par & Birdie' }, `name=Par%20%26%20Birdie&${identity()}`],
    [
      'keeps the caller’s token in its place, but not another app’s id',
      { a: 'other', appid: 'x', game: 40 },
      'a=other&appid=com.qorvanta.golf.razevivez&game=40&originated=QOR&version=23.08.23-google&l=json',
    ],
    [
      'sends no token when the caller sets it to null',
      { a: null },
      'appid=com.qorvanta.golf.razevivez&originated=QOR&version=23.08.23-google&l=json',
    ],
  ])('%s', async (_, data, query) => {
    const { apiUrl } = useSettingsService()
    await useHttpService().call('GET', `${apiUrl}/list`, data)
    expect(sent.address).toBe(`${apiUrl}/list?${query}`)
    await useHttpService().call('POST', `${apiUrl}/list`, data)
    expect(sent.body).toBe(query)
  })

  it('is sent as JSON if its headers say so', async () => {
    const headers = { 'Content-Type': 'application/json' }
    await useHttpService().call('POST', `${useSettingsService().sslUrl}/x`, { device: { os: 'a' } }, headers)
    expect(JSON.parse(sent.body as string)).toMatchObject({ device: { os: 'a' }, a: 'tk5001x', l: 'json' })
  })
})

it.each(['.other.example/x', '@other.example/x', '0/x'])(
  'sends no token to a host that ends in %s',
  async (end) => {
    await useHttpService().call('GET', useSettingsService().baseUrl + end)
    expect(sent.address).not.toContain('tk5001x')
  },
)

it('never rejects, and returns the status and body of a failed request', async () => {
  const outcome = () => useHttpService().call('GET', 'https://a.example/x')
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('no network')))
  expect(await outcome()).toEqual({ ok: false, status: 0, body: '' })
  vi.stubGlobal('fetch', async () => new Response('Sorry', { status: 503 }))
  expect(await outcome()).toEqual({ ok: false, status: 503, body: 'Sorry' })
})

it('does not report requests as failed that end because the page is reloaded', async () => {
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch')
  })
  const told = vi.fn()
  dispatchEvent(new Event('pagehide'))
  const outcome = useHttpService().call('GET', 'https://a.example/').then(told)
  await new Promise((later) => setTimeout(later))
  expect(told).not.toHaveBeenCalled()
  dispatchEvent(new Event('pageshow'))
  await outcome
  expect(told).toHaveBeenCalledWith({ ok: false, status: 0, body: '' })
})
