import type { OrderKind } from '@/components/payment/types'
import { products } from '../local/service/data/catalogue'
import type { Member, Team, World } from '../local/service/types'
import { lineupPeriod, now } from '../local/service/world/calendar'
import { lineupOf, setLineup } from '../local/service/world/lineups'
import { pick, type Random } from '../local/service/world/random'
import { addToGame, newTeam } from '../local/service/world/registration'

/**
 * Things that happen elsewhere while a member looks at a screen: they use a second device, or the game changes its prices
 * or its calendar.
 */
export function createChanges(world: World) {
  const { switches } = world
  const period = world.periods[lineupPeriod(world) - 1]!
  const { end } = period.trading
  // From the amount that a phone's store reports, the game finds out how many single trades it has sold. So their price
  // can't change.
  const prices = products
    .filter(({ trades }) => trades !== 1)
    .map((product) => [product, product.price] as const)
  const salaries = [...world.golfers.values()].map((golfer) => [golfer, golfer.salary] as const)
  const homes = [...world.members.values()].map((member) => [member, member.state] as const)

  function changePrices(factor: number): void {
    for (const [product, price] of prices) product.price = Math.round(price * factor * 100) / 100
  }

  function changeSalaries(factor: number): void {
    for (const [golfer, salary] of salaries) golfer.salary = salary * factor
  }

  function tradeGolfer({ id }: Team, next: Random): void {
    const lineup = [...lineupOf(world, id, period.number)]
    const slot = Math.floor(next() * 6)
    const most = world.golfers.get(lineup[slot]!)!.salary
    const others = [...world.golfers.values()].filter((one) => one.salary <= most && !lineup.includes(one.id))
    if (others.length) lineup[slot] = pick(others, next).id
    setLineup(world, id, period.number, lineup)
  }

  function signUp(member: Member, enteredWithPass = false): void {
    if (enteredWithPass) member.pass!.used = 1
    addToGame(world, { ...newTeam(world, member, 'Second Device'), code: 'C', enteredWithPass })
  }

  /** Makes a change that matters for this kind of order. Returns what has happened. */
  function change(kind: OrderKind, member: Member, team: Team | undefined, next: Random): string {
    const ofGame: Record<string, () => unknown> = {
      'Prices rise.': () => changePrices(1.25),
      'Prices fall.': () => changePrices(0.8),
      'Upgrades and sign-ups close.': () => Object.assign(switches, { upgrade: false, registration: false }),
      'Upgrades and sign-ups open.': () => Object.assign(switches, { upgrade: null, registration: null }),
    }
    const ofGolfers = {
      'Golfers become dearer.': () => changeSalaries(1.5),
      'Trading closes early.': () => (period.trading.end = now(world) - 1000),
    }
    const ofPass = {
      'The member uses the season pass on a second device.': () =>
        member.pass?.used === 0 && signUp(member, true),
    }
    const changes: Record<OrderKind, Record<string, () => unknown>> = {
      trades: {
        ...ofGolfers,
        'Prices rise.': () => changePrices(1.25),
        'The member gets ten trades on a second device.': () => (member.trades += 10),
        // The Fantasy Buck makes their account look different afterwards, even if they buy as many trades again.
        'The member uses their trades on a second device.': () => {
          member.trades = 0
          member.fantasybucks++
        },
        'The member trades a golfer on a second device.': () => tradeGolfer(team!, next),
        'Trades become free.': () => (period.free = true),
        'Trades cost something again.': () => (period.free = false),
      },
      packs: ofGame,
      upgrade: {
        ...ofGame,
        ...ofPass,
        'The member moves to a state without sales.': () => (member.state = 'AZ'),
        'The member upgrades the team on a second device.': () =>
          Object.assign(team!, { code: 'ABDRS'.includes(team!.code) ? 'C' : team!.code, protected: true }),
      },
      team: {
        ...ofGame,
        ...ofPass,
        ...ofGolfers,
        'The member signs up a team on a second device.': () => signUp(member),
      },
    }
    const what = pick(Object.keys(changes[kind]), next)
    changes[kind][what]!()
    return what
  }

  /** Undoes all changes of the game. What the member has done on the second device stays. */
  function restore(): void {
    changePrices(1)
    changeSalaries(1)
    for (const [member, state] of homes) member.state = state
    Object.assign(period, { free: false, trading: { ...period.trading, end } })
    Object.assign(switches, { upgrade: null, registration: null })
  }

  return { change, restore }
}
