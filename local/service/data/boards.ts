/**
 * A message between members of a league. `hours` is its age, `from` the number of the team that wrote it. {me} is
 * replaced with the writer's first name, {you} with the reader's.
 */
export type Talk = [hours: number, from: number, subject: string, content: string]

/** Value of `from` for a team that no longer exists. */
export const GONE = -1
export const goneName = 'Worm Burner Inn'

export const longBoard: Talk[] = [
  [1.3, 0, 'Re: Who has Marsh?', 'Everybody has Marsh. That is the problem.<br><br>{me}'],
  [
    3.8,
    6,
    'Who has Marsh?',
    'Asking for a friend who may or may not have traded him away two hours before the deadline.<br><br>The friend is me.',
  ],
  [20, 11, 'Good luck everybody', 'May your golfers make the cut and mine make it by one.<br><br>{me}'],
  [
    26,
    3,
    'Pool for the final, barbecue included, families welcome, bring your own chair (and this time please really bring your own chair)',
    'Same place as last year, we start the grill when the leaders tee off. Tell me if you come so that I know how many sausages.<br><br>{me}',
  ],
  [27, 17, 'Re: Pool for the final', 'Two adults, three kids, five chairs.'],
  [29, 9, 'Re: Pool for the final', 'We are in! I bring the potato salad &amp; my excuses.<br><br>{me}'],
  [
    50,
    14,
    'Trade deadline',
    'Reminder to myself and anyone else who forgot last time: it ends <b>before breakfast</b>.',
  ],
  [73, 22, 'Re: Sorry, {you}', 'I have seen the scores. I am not sorry.'],
  [
    75,
    1,
    'Sorry, {you}',
    'That was not a win, that was an accident. Two of mine finished one shot in front of yours.<br><br>Next time is yours.<br><br>{me}',
  ],
  [
    98,
    8,
    'Spreadsheet',
    'I put all salaries next to points per tournament. Whoever wants it: <a href="https://sheets.example/maple-league">sheets.example/maple-league</a><br><br>No, my own team is not in it. Nice try.',
  ],
  [101, 25, 'Re: Spreadsheet', 'This explains why you are 20th. You are reading.'],
  [102, 8, 'Re: Re: Spreadsheet', '18th!'],
  [
    140,
    5,
    'Playoff maths',
    'If I win three of my last five and the two above me lose four of theirs, I am second. So: <i>realistic</i>.<br><br>{me}',
  ],
  [
    168,
    19,
    'Welcome gift',
    'Whoever finishes last in our division buys the coffee. All in favour? Silence means yes.',
  ],
  [170, 28, 'Re: Welcome gift', 'I was asleep. Does that count as silence?'],
  [
    196,
    2,
    'Injury list',
    'Check your lineups, there are some new ones out. Found one of mine on the bench with an ice pack.',
  ],
  [
    219,
    GONE,
    'Goodbye and thanks',
    'I am moving and giving up the team. It was fun to lose against every single one of you.',
  ],
  [221, 12, 'Re: Goodbye and thanks', 'All the best! Who gets your place in the coffee round?'],
  [
    267,
    16,
    'Is it just me',
    'or do the greens look faster on television than they do on Sunday mornings at our place?',
  ],
  [
    290,
    23,
    'Two tickets',
    'I have two day tickets for the practice rounds and cannot go. First answer gets them. No charge, but I want a photograph with a golfer I own.<br><br>{me}',
  ],
  [291, 7, 'Re: Two tickets', 'ME'],
  [292, 29, 'Re: Two tickets', 'me! oh. too late.'],
  [
    336,
    10,
    'Tie!!',
    'A tie! In five years I have never had a tie. Does anybody know what one does now? Do we shake hands?',
  ],
  [338, 21, 'Re: Tie!!', 'We shake hands.<br><br>{me}'],
  [384, 4, 'Benchsafe', 'Worth it? I have two golfers with bad backs and a third with a bad attitude.'],
  [386, 13, 'Re: Benchsafe', 'Saved my week twice. The attitude is not covered.'],
  [
    432,
    27,
    'My daughter picked my team',
    'She is seven. She chose by the color of the shirts. I am unbeaten since.<br><br>Send help.',
  ],
  [435, 0, 'Re: My daughter picked my team', 'Is she free on Wednesdays?'],
  [
    504,
    18,
    'Division standings',
    'Just so that it is written down somewhere: <b>first place</b>.<br><br>(Screenshot taken.)',
  ],
  [505, 24, 'Re: Division standings', 'Enjoy it, {me} says hello from second.'],
  [
    576,
    15,
    'Bad weather coming',
    'Rain on the last two days. I take the straight hitters. You did not hear it from me.',
  ],
  [602, 6, 'Re: Bad weather coming', 'It did not rain.'],
  [672, 30, 'New here', 'Hello all, first season. What should a beginner know?<br><br>{me}'],
  [673, 20, 'Re: New here', 'Never pick three stars. Never trade angry. Never lend {you} your pencil.'],
  [675, 3, 'Re: New here', 'Welcome! Read the injury notes and ignore everything else we write.'],
  [744, 26, 'Cancelled?!', 'A whole week of thinking for nothing. I want my evenings back.'],
  [
    840,
    9,
    'Photo of the trophy',
    'It stands on my fridge and it will need a new home at the end of the season. Measure your fridges.',
  ],
  [
    936,
    1,
    'Lunch?',
    'Some of us are in town next week. The place by the station, noon, whoever is there is there.<br><br>{me}',
  ],
  [940, 11, 'Re: Lunch?', 'I will be the one with the green cap and the long face.'],
  [
    1080,
    22,
    'Week one nerves',
    'I have changed my lineup eleven times. It is now the one I had at the beginning.',
  ],
  [1128, 5, 'Re: Week one nerves', 'Only eleven?'],
  [
    1200,
    14,
    'House rules',
    '1. No whining.<br>2. Whining about the weather is allowed.<br>3. Whoever writes in capitals owes a coffee.',
  ],
  [1205, 7, 'Re: House rules', 'UNDERSTOOD'],
  [
    1300,
    17,
    'Same procedure as every year',
    'Good to see so many familiar names. And a few I had hoped to be rid of.<br><br>{me}',
  ],
  [1400, 12, 'Hello league', 'First! Good season to everybody.'],
]

export const middleBoard: Talk[] = [
  [6, 4, 'Nice lineup', 'Six golfers and I would have taken five of them. Annoying.<br><br>{me}'],
  [
    31,
    10,
    'Trade talk',
    'No trades between teams here, I know, but could you please drop your second golfer so that I can feel special?',
  ],
  [78, 2, 'Lost my notes', 'Does anybody remember who was meant to be good on short courses?'],
  [80, 19, 'Re: Lost my notes', 'Short golfers.'],
  [170, 7, 'Birthday', 'I turned 60 and my team turned 14th. Cake for one of them.'],
  [172, 15, 'Re: Birthday', 'Happy birthday! Congratulations to you, condolences to the team.<br><br>{me}'],
  [
    260,
    1,
    'League shirts',
    'Found somebody who prints them: <a href="https://shirts.example/juniper">shirts.example/juniper</a><br>Sizes until the end of the week, please.',
  ],
  [264, 22, 'Re: League shirts', 'L, and a number that is not 13.'],
  [410, 8, 'That finish', 'I shouted so loudly that the dog left the room. He has not forgiven me.'],
  [
    590,
    12,
    'Question about ties',
    'Equal points, equal wins, who is in front? Asking <i>before</i> it happens for once.',
  ],
  [592, 3, 'Re: Question about ties', 'More season points. So, not you.'],
  [980, 5, 'Hello from the new division', 'Be gentle.<br><br>{me}'],
]

export const shortBoard: Talk[] = [
  [
    44,
    2,
    'Welcome to the league',
    'Glad you joined, {you}. We are friendly until the first tee time.<br><br>{me}',
  ],
]
