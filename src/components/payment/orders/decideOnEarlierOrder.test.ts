import { expect, it } from 'vitest'
import type { Sale } from '@/components/payment/types'
import { decideOnEarlierOrder } from './decideOnEarlierOrder'
import type { OpenOrder } from './openOrder'

const order = (kind: OpenOrder['kind'], howpay: string, more: Partial<OpenOrder> = {}): OpenOrder => ({
  kind,
  member: '5001',
  team: kind === 'team' ? undefined : '1501',
  store: 'Web',
  items: [],
  fields: { howpay },
  fantasybucks: 0,
  transaction: '1',
  sent: 1,
  ...more,
})
const free = { store: undefined }
const tenTrades = order('trades', '10')
const twentyTrades = order('trades', '20')
const prepaid = order('trades', 'prepaid', free)
const newTeam = order('team', 'R100070')

const unrecorded = { isRecorded: false }
const slow = { isRecorded: false, mayArrive: true }
const recorded = { isRecorded: true, receipt: { sale: { id: 1 } as Sale } }
const nameless = { isRecorded: true, receipt: { ...recorded.receipt, error: 'This name is not available.' } }
const named = { isRecorded: true, receipt: { ...recorded.receipt, team: { name: 'Bunker Busters' } } }
const withoutReceipt = { isRecorded: true }

it.each([
  ['the same order, recorded', tenTrades, tenTrades, recorded, 'return receipt'],
  ['the same order, recorded without a receipt', newTeam, newTeam, withoutReceipt, 'stop'],
  [
    'another new team, recorded, but its name was refused',
    newTeam,
    order('team', 'R100069'),
    nameless,
    'return receipt',
  ],
  [
    'another new team, recorded, and only now it got a name',
    { ...newTeam, teamname: 'Free Beer' },
    order('team', 'R100069', { teamname: 'Bunker Busters' }),
    named,
    'return receipt',
  ],
  [
    'another new team, recorded under its first name',
    { ...newTeam, teamname: 'Bunker Busters' },
    order('team', 'R100069', { teamname: 'Bunker Busters' }),
    named,
    'stop',
  ],
  ['another order, recorded', tenTrades, twentyTrades, recorded, 'stop'],
  ['another order, recorded, and the new one is free', tenTrades, prepaid, recorded, 'discard'],
  ['another order, recorded, and a free new team', tenTrades, order('team', '', free), recorded, 'stop'],
  ['the same order, not recorded', tenTrades, tenTrades, unrecorded, 'reuse number'],
  ['the same order, which may still arrive', tenTrades, tenTrades, slow, 'reuse number'],
  ['an order of the same kind, not recorded', tenTrades, twentyTrades, unrecorded, 'discard'],
  ['an order of the same kind, which may still arrive', tenTrades, twentyTrades, slow, 'wait'],
  [
    'trades for the lineup, which may still arrive, and prepaid ones',
    tenTrades,
    order('packs', '10'),
    slow,
    'wait',
  ],
  ['an order that may still arrive, and the new one is free', tenTrades, prepaid, slow, 'leave'],
  ['an order of another kind, not recorded', tenTrades, newTeam, unrecorded, 'discard'],
  ['an order of another kind, which may still arrive', tenTrades, newTeam, slow, 'leave'],
  [
    'a new team that may be paid but lack a name, and trades are bought',
    newTeam,
    tenTrades,
    unrecorded,
    'leave',
  ],
  [
    'a card order of another kind, never sent',
    { ...tenTrades, sent: undefined },
    newTeam,
    unrecorded,
    'discard',
  ],
  [
    'a store order of another kind, not recorded',
    { ...tenTrades, store: 'iOS' },
    newTeam,
    unrecorded,
    'discard',
  ],
  [
    'a visitor’s order that may still arrive',
    newTeam,
    { ...newTeam, email: 'somebody.else@example.com' },
    slow,
    'wait',
  ],
  ['a paid team without a name', { ...newTeam, lacksOnlyName: true }, newTeam, unrecorded, 'reuse number'],
  ['a paid team, and trades are bought', { ...newTeam, lacksOnlyName: true }, tenTrades, unrecorded, 'leave'],
  ['a free lineup that may be saved, and trades are bought', prepaid, tenTrades, slow, 'discard'],
])('%s', (_, earlier, next, outcome, decision) => {
  expect(decideOnEarlierOrder(earlier, next, outcome)).toBe(decision)
})
