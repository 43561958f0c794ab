/** Subjects of a message, as customer service files them and as the member reads them. */
export const reasons = [
  { id: 'Registration', name: 'Registration' },
  { id: 'Confirmation', name: 'Confirmation' },
  { id: 'Log In', name: 'Sign In' },
  { id: 'Password', name: 'Password' },
  { id: 'Roster', name: 'Lineup' },
  { id: 'Scoring', name: 'Scoring' },
  { id: 'Trading', name: 'Trading' },
  { id: 'Unlisted Players', name: 'Unlisted Golfers' },
  { id: 'Change of Address', name: 'Change of Address' },
  { id: 'Change of Email', name: 'Change of Email' },
  { id: 'Fantasy Buck$', name: 'Fantasy Buck$' },
  { id: 'Other', name: 'Other' },
]
