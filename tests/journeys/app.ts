import { test as base, type Page, type Request, type Response } from '@playwright/test'
import { startService, type Running } from '../../local/service/server'

interface Logged {
  number: number
  method: string
  path: string
  params: [string, string][]
}

/** The game service behind the app. Tests send it commands, and read which requests the app has sent. */
export class Game {
  constructor(private readonly service: Running) {}

  get url() {
    return this.service.url
  }

  /** Sends a command, for example `control('scene', { scene: 'trading' })`. See local/service/README.md. */
  async control(command: string, body: object): Promise<void> {
    const reply = await fetch(`${this.service.control}/${command}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    })
    if (!reply.ok) throw new Error(`${command}: ${await reply.text()}`)
  }

  /** Moves the game service's clock forward. Use `AppClock` to do the same for the app. */
  async turn(minutes: number): Promise<void> {
    const { now } = (await (await fetch(`${this.service.control}/state`)).json()) as { now: string }
    const later = new Date(Date.parse(`${now.replace(' ', 'T')}Z`) + minutes * 60_000)
    // The first time that is set moves the whole season with it. So set the current time first, then the later one.
    await this.control('clock', { now })
    await this.control('clock', { now: later.toISOString().slice(0, 19).replace('T', ' ') })
  }

  async requests(path: string): Promise<Logged[]> {
    const log = (await (await fetch(`${this.service.control}/log`)).json()) as Logged[]
    return log.filter((request) => request.path.includes(path))
  }
}

/** The time that the app sees. It runs normally until a test moves it forward. */
export class AppClock {
  private readonly running = new Set<Request>()

  constructor(private readonly page: Page) {
    page.on('request', (request) => this.running.add(request))
    page.on('requestfinished', (request) => this.running.delete(request))
    page.on('requestfailed', (request) => this.running.delete(request))
  }

  /** Moves the clock forward by a number of ms, or by a time such as "01:05" (a minute and five seconds). */
  async forward(time: number | string): Promise<void> {
    await this.quiet()
    await this.page.clock.fastForward(time)
  }

  /** Moves the clock forward, and returns the reply to a request that the app then sends. */
  async replyAfter(time: number | string, address: RegExp): Promise<Response> {
    await this.quiet()
    const reply = this.page.waitForResponse(address)
    await this.page.clock.fastForward(time)
    return reply
  }

  /** Waits until the app has all replies. Otherwise its requests would time out when the clock moves. */
  async quiet(): Promise<void> {
    // A reply can lead to another request, so there must be none for a moment.
    for (let checks = 0; checks < 4; checks = this.running.size ? 0 : checks + 1)
      await this.page.waitForTimeout(50)
  }
}

export const test = base.extend<
  {
    game: Game
    clock: AppClock
    open: (address?: string, phone?: string) => Promise<void>
    signIn: (name: string) => Promise<void>
  },
  { service: Running }
>({
  service: [
    async ({}, use) => {
      const service = await startService({ port: 0, scene: 'live', staticDir: '.cache/app' })
      await use(service)
      await service.close()
    },
    { scope: 'worker' },
  ],

  /** Creates a new season before each test. */
  game: async ({ service }, use) => {
    const game = new Game(service)
    await game.control('reset', { scene: 'live' })
    await use(game)
  },

  clock: async ({ page }, use) => {
    await page.clock.install()
    await use(new AppClock(page))
  },

  /** Opens the app at an address, in a browser or on a scripted phone. */
  open: async ({ page, game }, use) => {
    await use(async (address = '/', phone) => {
      // Pretend that the member has already decided about notifications. Otherwise the app would ask them.
      const decided = JSON.stringify({ storage: { config: { 'notification.enabled': false } } })
      if (phone) await page.addInitScript((state) => (sessionStorage.phone ??= state), decided)
      await page.goto(`${game.url}/${phone ? `?phone=${phone}` : ''}#${address}`)
      if (phone) await page.waitForFunction(() => window.phone)
    })
  },

  signIn: async ({ page, open }, use) => {
    await use(async (name) => {
      await open('/auth/login')
      await signInOn(page, name)
    })
  },
})

export async function signInOn(page: Page, name: string): Promise<void> {
  await page.getByLabel('Email').fill(`${name}@example.com`)
  await page.getByLabel('Password', { exact: true }).fill('birdie18')
  await page.getByRole('button', { name: 'Sign In', exact: true }).click()
  await page.waitForURL(/#\/member\/teams$/)
}

/** The screen that the member sees, without the frame and menu around it. */
export const shown = (page: Page) => page.locator('.ion-page:not(:has(.ion-page)):visible').last()

/** The notices that the member sees. Screen readers read the same texts from another element. */
export const notices = (page: Page) => page.locator('#flash-messages')

export { expect } from '@playwright/test'
