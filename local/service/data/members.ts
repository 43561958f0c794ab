import type { Code, Lineup, Member } from '../types'

export interface SeededTeam {
  /** Id of the team. The teams 1501 to 1628 play in the four leagues; others have no league. */
  id: string
  code: Code
  name?: string
  protected?: true
  enteredWithPass?: true
  certificates?: number
  cap?: number
  /** The golfers that the team has from the period `from` on. Other lineups are made at random. */
  lineup?: { from: number; golfers: Lineup }
  /** True if the team picks golfers as if it knew the results in advance, so that it wins often. */
  lucky?: true
  disqualified?: number[]
  /** True if the team joined after scoring had begun and has no golfers yet. */
  isNew?: true
}

export interface SeededMember extends Partial<Omit<Member, 'id' | 'number' | 'pass'>> {
  /** The part of the member's e-mail address before "@example.com". */
  user: string
  name: string
  pass?: { used: number; renew: boolean }
  teams?: SeededTeam[]
}

const complete = { code: 'C', certificates: 2 } as const

/** The members of the game, all invented. Each one is in a special situation that tests need. */
export const members: SeededMember[] = [
  {
    user: 'rowan',
    name: 'Rowan Pike',
    trades: 3,
    fantasybucks: 250,
    teams: [
      {
        id: '1501',
        ...complete,
        lineup: { from: 12, golfers: ['33010', '33017', '33024', '33041', '33066', '33102'] },
      },
    ],
  },
  {
    user: 'three',
    name: 'Thea Reeve',
    trades: 1,
    teams: [
      { id: '1509', ...complete, protected: true, cap: 105 },
      { id: '1540', code: 'B' },
      { id: '1601', ...complete },
    ],
  },
  {
    user: 'basic',
    name: 'Basil Cray',
    teams: [
      { id: '1511', code: 'A' },
      { id: '1541', code: 'B' },
      { id: '1571', code: 'D' },
      { id: '1602', code: 'S', certificates: 1 },
    ],
  },
  {
    user: 'premium',
    name: 'Prudence Mallory',
    trades: 12,
    teams: [
      { id: '1513', ...complete },
      { id: '1543', code: 'M', certificates: 2 },
      { id: '1573', code: 'H', certificates: 2 },
      { id: '1514', code: 'R' },
      { id: '1603', code: 'U' },
    ],
  },
  { user: 'noteam', name: 'Nora Teal' },
  {
    user: 'pass',
    name: 'Paz Sutter',
    pass: { used: 0, renew: true },
    teams: [{ id: '1515', code: 'S', certificates: 1 }],
  },
  {
    user: 'passused',
    name: 'Perry Usk',
    pass: { used: 1, renew: false },
    teams: [
      { id: '1516', code: 'C', certificates: 4, enteredWithPass: true },
      { id: '1545', code: 'S', certificates: 1 },
    ],
  },
  {
    user: 'poor',
    name: 'Poppy Orme',
    fantasybucks: 3100,
    teams: [{ id: '1517', ...complete, certificates: 0 }],
  },
  { user: 'exact', name: 'Ezra Acton', trades: 2, fantasybucks: 3200, teams: [{ id: '1518', ...complete }] },
  {
    user: 'rich',
    name: 'Richard Hale',
    trades: 20,
    fantasybucks: 6500,
    teams: [{ id: '1519', ...complete }],
  },
  {
    user: 'overcap',
    name: 'Oona Varley',
    trades: 5,
    teams: [
      {
        id: '1520',
        ...complete,
        lineup: { from: 1, golfers: ['33046', '33026', '33014', '33097', '33031', '33080'] },
      },
    ],
  },
  {
    user: 'gaps',
    name: 'Gabriel Appley',
    trades: 5,
    teams: [
      {
        id: '1521',
        ...complete,
        lineup: { from: 1, golfers: ['33049', '33023', '33093', '', '33048', '33043'] },
      },
    ],
  },
  {
    user: 'injured',
    name: 'Ivy Juddock',
    trades: 5,
    teams: [
      {
        id: '1522',
        ...complete,
        protected: true,
        lineup: { from: 1, golfers: ['33028', '33033', '33031', '33058', '33054', '33135'] },
      },
    ],
  },
  { user: 'fresh', name: 'Freya Shaw', teams: [{ id: '1628', ...complete, isNew: true }] },
  {
    user: 'alone',
    name: 'Alana Lowe',
    teams: [
      { id: '1627', ...complete },
      { id: '1629', name: 'Leagueless Wonders', ...complete },
      { id: '1561', code: '' },
    ],
  },
  { user: 'disqualified', name: 'Dina Quill', teams: [{ id: '1523', ...complete, disqualified: [12] }] },
  { user: 'topten', name: 'Tobias Penn', trades: 2, teams: [{ id: '1524', ...complete, lucky: true }] },
  { user: 'barred', name: 'Barnaby Rudd', league: 'X', teams: [{ id: '1525', ...complete }] },
  { user: 'quiet', name: 'Quincy Etter', league: 'N', mail: 'N', teams: [{ id: '1526', ...complete }] },
  {
    user: 'blocked',
    name: 'Blaise Ockham',
    city: 'Cactus Hollow',
    state: 'AZ',
    postalcode: '85001',
    teams: [{ id: '1527', code: 'B' }],
  },
  {
    user: 'restricted',
    name: 'Teresa Wick',
    city: 'Fernhaven',
    state: 'WA',
    postalcode: '98101',
    teams: [{ id: '1528', code: 'M', certificates: 2 }],
  },
  {
    user: 'canada',
    name: 'Camille Nadeau-Oak',
    city: 'Lower Birchmount',
    state: 'ON',
    postalcode: 'K1A 0B1',
    country: 'CA',
    teams: [{ id: '1529', ...complete }],
  },
  { user: 'reviewer', name: 'Remy Vennor', reviewer: true, teams: [{ id: '1530', ...complete }] },
  {
    user: 'staff',
    name: 'Stacey Whitmoor',
    email: 'staff@staff.example.com',
    teams: [{ id: '1531', ...complete }],
  },
  { user: 'expired', name: 'Edwin Spry', tokenLasts: 10, teams: [{ id: '1532', ...complete }] },
  { user: 'leaver', name: 'Lea Verney', teams: [{ id: '1546', ...complete }] },
]

/** The team that plays against Rowan's team 1501 in period 12. */
export const rival: Pick<SeededTeam, 'id' | 'lineup' | 'lucky'> = {
  id: '1502',
  lineup: { from: 12, golfers: ['33027', '33044', '33067', '33078', '33065', '33104'] },
}

/** A buddy league: friends from several leagues who compare their results. */
export const buddies = {
  name: 'Sunday Nine',
  teams: ['1509', '1540', '1601', '1501', '1503', '1536', '1574', '1588', '1610'],
}
