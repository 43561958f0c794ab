/** What a message can be about: as customer service sorts it, and as the member reads it. */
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
