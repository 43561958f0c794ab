/**
 * News about golfers and about the game, with markup as in real articles. Words in braces are replaced: {name},
 * {last} and {id} with the golfer's, {event} with the name of a tournament. The texts must name no day or hour,
 * because scenes move the calendar.
 */

interface GolferStory {
  /** Id of the golfer whom the article is about. */
  about: number
  /** How many hours ago the article was published. */
  hours: number
  /**
   * Holds markup even where it has no tag: quotation marks and ampersands are written as entities,
   * so escaping the string once more would show the entity's letters on the page. A placeholder
   * can stand at the start, in the middle or at the end, as in 'Two drivers in the bag of {last}',
   * so a replacement has to search the whole string. Some headlines have none. 'Marsh switches
   * driver' spells the name out and therefore fits only golfer 33010, whom the game article
   * 'golfer-to-watch' links as Alden Marsh; with another id, the headline would name the wrong
   * man.
   */
  headline: string
  /**
   * Uses inline tags only (b, i, em, u, a), so the text can stand inside a paragraph. {id} occurs
   * within link addresses, which means that replacement must work on the raw markup: for golfer
   * 33019, /golf/razevivez/player/{id} becomes /golf/razevivez/player/33019, while a replacement
   * in the visible text alone would leave the braces in the link. Taking out the tags does not
   * give plain text yet, because entities remain, and cutting at a fixed length can split a tag or
   * an entity. Apostrophes are entities too; a straight one would end the single-quoted string
   * unless it were escaped.
   */
  teaser: string
  /**
   * Left out for most stories, so code that compares ranks has to decide first where undefined
   * belongs; subtracting it gives NaN, which is no usable order. Ranks are not unique either: the
   * stories about the shoulder, the new driver, the wrist and the knee all have 1, while 2, 3, 4
   * and 5 occur once each. A sort by rank alone therefore leaves ties, which a stable sort keeps
   * in list order, newest first. Rank is independent of age: the newest story, 0.7 hours old, has
   * 2, and one that is 63 hours old has 1. No older story has a rank.
   */
  rank?: number
}

/**
 * Sorted by rising age, from 0.7 hours to 396, which is 16.5 days; a new entry belongs where its
 * hours fit, or code that takes the list as it stands shows it out of order. Ages are relative, so
 * 0.7 means 42 minutes before whatever moment they are subtracted from. A golfer can have several
 * stories: 33010 has them at 4.6, 28 and 167 hours. That makes the id no key for an article.
 * Looking for the first match finds the golfer's newest story, and filtering keeps his stories
 * newest first. The strings are ordinary literals, so braces stay until someone replaces them.
 */
export const golferStories: GolferStory[] = [
  {
    about: 33017,
    hours: 0.7,
    headline: '{last} back with his old caddie',
    teaser:
      'They parted in spring over a club choice and made up over dinner. He was <b>at his best</b> with this man at his side, so think twice before you trade him away.',
    rank: 2,
  },
  {
    about: 33019,
    hours: 1.4,
    headline: '{name} changes caddies',
    teaser:
      'The split is friendly. His brother-in-law carries the bag until the end of the month; <a href="/golf/razevivez/player/{id}">{last}</a> says they read greens &ldquo;the same way, loudly&rdquo;.',
  },
  {
    about: 33058,
    hours: 2.6,
    headline: '{last} will not play: shoulder',
    teaser:
      'No return date yet. Teams with <b>Benchsafe</b> are covered if he withdraws before the first tee time; everybody else should <i>trade him now</i>.',
    rank: 1,
  },
  {
    about: 33010,
    hours: 4.6,
    headline: 'Marsh switches driver',
    teaser: 'He gained <b>nine yards</b> on Thursday and missed only two fairways. Keep him in.',
    rank: 1,
  },
  {
    about: 33031,
    hours: 6.2,
    headline: '{last} leads the season in birdies',
    teaser: 'Nobody has made more. Nobody has made more double bogeys either &ndash; but birdies pay better.',
    rank: 3,
  },
  {
    about: 33024,
    hours: 9,
    headline: '{name}: &ldquo;I know what I did wrong&rdquo;',
    teaser: 'Ball position, he says, an inch too far forward since spring. The range numbers agree.',
  },
  {
    about: 33014,
    hours: 12,
    headline: 'New putter grip for {last}',
    teaser:
      'Left hand low from anything under ten feet. He tried it at home for three weeks before bringing it out.',
  },
  {
    about: 33066,
    hours: 16,
    headline: '{last} the busiest man on the range',
    teaser:
      'More than 400 balls on his day off. His coach had to turn the lights out, <em>literally</em>. Expect a tired first round or a very good one.',
    rank: 4,
  },
  {
    about: 33027,
    hours: 21,
    headline: '{name} cuts his holiday short',
    teaser: 'He had planned some time at home but could not stand it. His family, he says, could not either.',
  },
  {
    about: 33033,
    hours: 25,
    headline: '{last} still sidelined: wrist',
    teaser:
      'He chips and putts without pain, full swings have to wait. &ldquo;A matter of <b>weeks, not days</b>,&rdquo; says his manager.',
    rank: 1,
  },
  {
    about: 33010,
    hours: 28,
    headline: 'Early tee time suits {last}',
    teaser: 'Smooth greens, no wind and nobody in front: he asked for the morning side and got it.',
  },
  {
    about: 33045,
    hours: 33,
    headline: '{name} works with new short-game coach',
    teaser:
      'Two days of nothing but bunkers. His sand saves are among the lowest of the field, so there is <a href="/golf/razevivez/player/{id}">plenty to gain</a> at his salary.',
  },
  {
    about: 33012,
    hours: 38,
    headline: '{last} skips the pro-am',
    teaser: 'A cold, nothing more. He played nine holes late in the day and looked fine. No reason to trade.',
    rank: 5,
  },
  {
    about: 33102,
    hours: 44,
    headline: 'Is {name} the bargain of the month?',
    teaser:
      'Healthy, rested and at a salary that leaves room for a star. Cheap golfers who <b>play every week</b> win leagues.',
  },
  {
    about: 33052,
    hours: 50,
    headline: 'Course record in practice for {last}',
    teaser:
      'Nine under, no witnesses but his caddie and a heron. It does not count, and he has told everybody.',
  },
  {
    about: 33041,
    hours: 57,
    headline: '{last} is a father of twins',
    teaser:
      'A boy and a girl, and everyone is well. He has slept three hours and says he feels <i>wonderful</i>.',
  },
  {
    about: 33076,
    hours: 63,
    headline: 'Setback for {name}: knee',
    teaser:
      'He stopped after six holes of a practice round. His team calls it a precaution; we call it <b>a trade certificate well spent</b>.',
    rank: 1,
  },
  {
    about: 33038,
    hours: 70,
    headline: '{name} &amp; the art of laying up',
    teaser: 'He has stopped going for every par five in two. Fewer eagles, far fewer sevens.',
  },
  {
    about: 33060,
    hours: 77,
    headline: '{last} sells his house by the 7th',
    teaser: 'Too many balls in the pool, some of them his own. He moves closer to a practice green.',
  },
  {
    about: 33017,
    hours: 84,
    headline: '{last} walks the course with a notebook',
    teaser: 'Forty minutes on the 14th green alone. He three-putted it twice last year.',
  },
  {
    about: 33023,
    hours: 92,
    headline: '{last} changes coaches after nine years',
    teaser:
      'No hard feelings. The new one wants a quieter left knee; give it a tournament or two before you judge.',
  },
  {
    about: 33071,
    hours: 99,
    headline: '{name} gets a late start',
    teaser:
      'His clubs took another flight. He borrowed a set, shot <i>a practice-round best</i>, and gave it back.',
  },
  {
    about: 33066,
    hours: 107,
    headline: '{last} putts with a glove on',
    teaser:
      'It began as a joke on a cold morning. He holed everything, and now it stays. His owners breathe again.',
  },
  {
    about: 33016,
    hours: 115,
    headline: '{last} changes his schedule',
    teaser:
      'Three weeks on, one week off from now on. Check the <a href="/golf/razevivez/player/{id}">Schedule tab</a> before you add him.',
  },
  {
    about: 33034,
    hours: 123,
    headline: '{name} tops the driving contest',
    teaser: 'Charity event, full swing, 341 yards. The back that bothered him in winter seems forgotten.',
  },
  {
    about: 33024,
    hours: 131,
    headline: 'Quiet week for {last}',
    teaser: 'Two days of fishing, one of putting. He says he has not felt this rested in months.',
  },
  {
    about: 33049,
    hours: 140,
    headline: '{last} doubtful: back',
    teaser:
      'He sees a specialist this week. Do not wait for the result: there are healthy golfers at his price.',
  },
  {
    about: 33050,
    hours: 149,
    headline: '{last} moves up the alternates',
    teaser: 'He was first reserve yesterday and is in the field now. At his salary even a made cut pays.',
  },
  {
    about: 33081,
    hours: 158,
    headline: '{name}: lessons from a lost ball',
    teaser: 'It cost him a good round, and he went back to find it the next morning. He did.',
  },
  {
    about: 33010,
    hours: 167,
    headline: '{last} turns down a week of exhibitions',
    teaser: 'Practice comes first. &ldquo;The cheque was nice, the jet lag wasn&rsquo;t.&rdquo;',
  },
  {
    about: 33025,
    hours: 176,
    headline: 'A heavier ball marker? {name} explains',
    teaser: 'It was his grandfather&rsquo;s, and it stays. Some news is just nice.',
  },
  {
    about: 33057,
    hours: 186,
    headline: '{last} replaces three wedges with two',
    teaser: 'The free slot goes to a driving iron. Watch how many fairways he hits.',
  },
  {
    about: 33041,
    hours: 196,
    headline: 'Rain? {last} does not mind',
    teaser:
      'He grew up on soft courses and likes a green that holds. Keep an eye on the <b>weather</b> before the deadline.',
  },
  {
    about: 33118,
    hours: 206,
    headline: '{name} pulls out of practice: ankle',
    teaser: 'He hopes to hit balls within ten days. Our advice: hope is not a lineup strategy.',
  },
  {
    about: 33042,
    hours: 217,
    headline: '{last} hires a statistician',
    teaser:
      'First finding: he aims at too many flags. &ldquo;I pay someone to tell me what my wife told me.&rdquo;',
  },
  {
    about: 33089,
    hours: 228,
    headline: 'First top ten since spring for {name}',
    teaser: 'He had stopped counting; his mother had not. Low salary, high spirits, no pressure at all.',
  },
  {
    about: 33102,
    hours: 239,
    headline: 'What J and K stand for',
    teaser:
      '{name} has played under two initials since his first scorecard ran out of room. &ldquo;John and Kevin,&rdquo; he says. &ldquo;My parents could not agree.&rdquo;',
  },
  {
    about: 33047,
    hours: 251,
    headline: '{last} fined for slow play',
    teaser: 'Officials timed him twice on one green. He pays, he says, but he will not hurry.',
  },
  {
    about: 33065,
    hours: 263,
    headline: 'Glasses for {name}',
    teaser: 'He could not read the board behind the 18th. Turns out he could not read the greens either.',
  },
  {
    about: 33017,
    hours: 276,
    headline: '{last} back from a week in the hills',
    teaser: 'Thin air, long drives and <u>no phone</u>. He says he will do it every year.',
  },
  {
    about: 33036,
    hours: 289,
    headline: '{name} changes ball model',
    teaser: 'Softer cover, more spin. He warns it may take a tournament or two to get the distances right.',
  },
  {
    about: 33095,
    hours: 303,
    headline: '{last} rests: illness',
    teaser: 'He lost eight pounds and his appetite for travel. Nobody expects him back soon.',
  },
  {
    about: 33126,
    hours: 317,
    headline: 'Monday qualifier again: {last}',
    teaser: 'Six starts, six times in the field the hard way. Fewer than one team in twenty has noticed.',
  },
  {
    about: 33066,
    hours: 332,
    headline: '{name} mends his bunker play',
    teaser:
      'A lower follow-through, he says, &amp; more sand. The caddie confirms: &ldquo;much more sand.&rdquo;',
  },
  {
    about: 33029,
    hours: 347,
    headline: 'Two drivers in the bag of {last}',
    teaser: 'One for the draw, one for the fade. It worked on the range; trees will tell.',
  },
  {
    about: 33110,
    hours: 363,
    headline: '{name} earns his card back',
    teaser: 'Three years after losing it. Salaries do not get much lower than his; neither do expectations.',
  },
  {
    about: 33024,
    hours: 379,
    headline: '{last} on pace: &ldquo;walk faster, think less&rdquo;',
    teaser: 'He wants rounds under four hours, starting with his own.',
  },
  {
    about: 33021,
    hours: 396,
    headline: '{last} opens a junior academy',
    teaser:
      'Forty children on the first morning. He gave every lesson himself and was beaten on the putting green, twice.',
  },
]

/**
 * Articles that look back on a tournament, newest first. The first one is about the last tournament, the second about
 * the one before, and so on.
 */
export const recaps: { excerpt: string; body: string }[] = [
  {
    excerpt: 'A late charge, a cold putter and a lineup with five golfers who missed the cut.',
    body: `<p>Every league has a story after the <b>{event}</b>. Ours comes from a reader: she led by more than a million points, went to bed early, and woke up second.</p>
<p>Final points, records and places are on the <b>Standings</b> tab. See something odd? <a href="/golf/razevivez/contact">Tell us</a>; reports are rebuilt every night.</p>`,
  },
  {
    excerpt: 'What the best cheap lineup had in common with the worst dear one.',
    body: `<p>Nothing, except that both were entered at the <b>{event}</b>. One owner spent $71.5 million, the other every cent.</p>
<p>The lesson is not to save money. The lesson is that <em>six golfers who play</em> beat four stars and two who stay at home.</p>`,
  },
  {
    excerpt: 'Wind in the final round, and a leaderboard turned upside down.',
    body: `<p>Nobody held the lead of the <b>{event}</b> for long on the last day.</p>
<blockquote>&ldquo;I stopped looking at the twelfth,&rdquo; writes an owner from the Willow League. &ldquo;My wife told me I had won.&rdquo;</blockquote>`,
  },
  {
    excerpt: 'Long shadows, a photograph and a very late finish.',
    body: `<p>It was nearly dark when the <b>{event}</b> was decided, and for many matchups the last putt was the one that counted.</p>`,
  },
  {
    excerpt: 'The week in which everybody had the same idea.',
    body: `<p>We have never seen so many trades for one golfer as before the <b>{event}</b>. He missed the cut. We shall not name him; he has suffered enough, and so have you.</p>`,
  },
  {
    excerpt: 'Somebody had to win it, and everybody was sure they knew who.',
    body: `<p>They did not. The <b>{event}</b> once more went to the golfer who made the fewest mistakes &amp; the fewest headlines.</p>`,
  },
]

/**
 * An article about the game itself, with its full text, unlike a golfer's story, which has only a
 * headline and a teaser. Its age is in days, not hours, so the two kinds can be sorted together
 * only after a conversion: 0.2 days are 4.8 hours, which puts the leaderboard article just behind
 * the story of 4.6 hours and before the one of 6.2. There is no field for a golfer, hence nothing
 * from which {name}, {last} or {id} could be filled; the articles below use no placeholders and
 * write a golfer's name and link out in full.
 */
export interface GameStory {
  /** How many days ago the article was published. */
  days: number
  /** The last part of the article's address, such as "golfer-to-watch". */
  slug: string
  /**
   * Complete as it stands, without placeholders, tags or entities. Several headlines make a
   * promise that the body has to keep, so they must be edited together: 'Benchsafe in five
   * sentences' stands above a list of five items, 'Ask the commissioner: six answers' above six
   * questions, and 'Three small changes to the rules' above points 1 to 3. The same goes for
   * names: 'Golfer to watch: Alden Marsh' belongs to the link to player 33010 in its body, and the
   * nine yards told there are also in that golfer's own story, 'Marsh switches driver'.
   */
  headline: string
  /**
   * A sentence or two written for the purpose, not the first words of the body, so it cannot be
   * derived from the body and a change to one does not update the other. It may be missing: the
   * articles 'benchsafe-explained', 'maintenance' and 'fantasy-bucks' have none, and code that
   * shows it has to cope with undefined, which would otherwise appear as a word when put into a
   * template string. The four articles with inList set do have one, so an excerpt and the full
   * text are not alternatives. In recaps, by contrast, the field is required.
   */
  excerpt?: string
  /** True if the list of news contains the article's full text, not only its beginning. */
  inList?: boolean
  /**
   * Markup made of block elements, often several side by side: paragraphs, lists, a table, small
   * headings. It needs a container of its own, since a paragraph or list cannot be nested in a
   * paragraph. Bodies are template literals so that they can span lines, and their line breaks are
   * part of the text. A dollar sign before a digit, as in '$100 million', stays as it is; only one
   * directly followed by an opening brace would start an expression. Site links begin with a slash
   * and thus do not depend on the address of the page that shows the article.
   */
  body: string
}

/**
 * Newest first, from 0.2 to 150 days, and each slug occurs once, so a slug identifies one article.
 * The texts quote numbers that must agree with one another and with the data. The table of places
 * multiplies the purse by the share: 18 % of $8,000,000 gives 1,440,000 points, 4.2 % gives
 * 336,000. The article 'leagues' speaks of three leagues with eight divisions of four and one
 * without divisions, as in teams.ts, where 32 names in lines of four make eight. The image in
 * 'golfer-to-watch' ends in driver.svg, a key of the pictures map.
 */
export const gameStories: GameStory[] = [
  {
    days: 0.2,
    slug: 'how-to-read-a-leaderboard',
    headline: 'How to read a leaderboard without losing sleep',
    excerpt: 'Three things to keep in mind before you celebrate or despair.',
    body: `<p>The favourite pastime of every owner is refreshing the Scores tab. Before you celebrate or despair:</p>
<ul>
<li>Points are <b>what a golfer would earn at his present place</b>. One birdie at the top of the board moves more of them than five at the bottom.</li>
<li>About half the field misses the cut after the second round and earns nothing.</li>
<li>Ties share the money. A crowd in second place is bad for everybody in it.</li>
</ul>
<p>Good luck &ndash; and leave your phone alone while you drive.</p>`,
  },
  {
    days: 2.1,
    slug: 'what-a-place-is-worth',
    headline: 'What is a place worth?',
    excerpt: 'One dollar of official earnings is one point. Here is the whole table.',
    inList: true,
    body: `<p>For a purse of $8,000,000:</p>
<table border="1" cellpadding="4">
<tr><th>Place</th><th>Share</th><th>Points</th></tr>
<tr><td>1</td><td>18 %</td><td>1,440,000</td></tr>
<tr><td>2</td><td>11 %</td><td>880,000</td></tr>
<tr><td>3</td><td>7 %</td><td>560,000</td></tr>
<tr><td>4</td><td>5 %</td><td>400,000</td></tr>
<tr><td>5</td><td>4.2 %</td><td>336,000</td></tr>
<tr><td>10</td><td>2.7 %</td><td>216,000</td></tr>
<tr><td>71 and below</td><td>&ndash;</td><td>0</td></tr>
</table>
<p>Golfers who share a place share the money. More under <a href="/golf/razevivez/scoring">Scoring</a>.</p>`,
  },
  {
    days: 4.4,
    slug: 'golfer-to-watch',
    headline: 'Golfer to watch: Alden Marsh',
    excerpt: 'A new driver, nine more yards and a place in many a lineup.',
    body: `<p><img src="/golf/images/news/driver.svg" alt="A driver behind a teed-up ball" width="320" height="180"></p>
<p><a href="/golf/razevivez/player/33010">Alden Marsh</a> has changed one club, and it is the one that matters. His owners saw it at once; his opponents will see it in the final round.</p>
<p>Is he worth his salary? If your other five leave you short, no. If you found two bargains below $8 million, <b>yes</b>.</p>`,
  },
  {
    days: 11,
    slug: 'benchsafe-explained',
    headline: 'Benchsafe in five sentences',
    body: `<ol>
<li>Your golfer withdraws <b>before his tournament begins</b>.</li>
<li>You get the points of another golfer in the field instead.</li>
<li>He is the dearest one whose salary is not higher than your golfer&rsquo;s.</li>
<li>You need not do anything, and you may be asleep.</li>
<li>It belongs to <i>one</i> team and lasts all season.</li>
</ol>`,
  },
  {
    days: 18,
    slug: 'add-a-team',
    headline: 'Room for one more? Add a second team',
    excerpt: 'A new team starts with free picks.',
    body: `<p>You have the golfers you want and the golfers you want more. Now you can have both: <a href="/golf/razevivez/register">register another team</a>.</p>
<p>Up to four teams a member. A Basic team is free, and your friends do not have to know it is yours.</p>`,
  },
  {
    days: 27,
    slug: 'trade-certificates',
    headline: 'Save your certificates or spend them?',
    excerpt: 'A full-team trade certificate changes all six golfers at once. When is that a good idea?',
    inList: true,
    body: `<p>Rule of thumb: <b>four golfers or more</b>. For two or three, prepaid trades are cheaper.</p>
<p>And think of the playoffs. Division winners get a salary cap of $105 million, runners-up $102 million, everybody else $100 million. That is when a new lineup pays.</p>`,
  },
  {
    days: 31,
    slug: 'maintenance',
    headline: 'Short maintenance tonight',
    body: `<p>The game will be away for about fifteen minutes while most of you are asleep. Trades that you have saved are safe.</p>`,
  },
  {
    days: 41,
    slug: 'ask-the-commissioner',
    headline: 'Ask the commissioner: six answers',
    excerpt: 'Ties, withdrawals, duplicate golfers and other eternal questions.',
    body: `<h4>What if both teams have the same points?</h4><p>A tie, half a win for each.</p>
<h4>My golfer was disqualified.</h4><p>He keeps nothing, and Benchsafe does not help: he had started.</p>
<h4>Two of us own the same golfer?</h4><p>That is fine. There is no draft; anybody can be on any team.</p>
<h4>Can I undo a trade?</h4><p>Yes, with another trade.</p>
<h4>The tournament was cancelled.</h4><p>Nobody scores, and nobody loses ground.</p>
<h4>Why Pacific time?</h4><p>Because our server likes the beach.</p>`,
  },
  {
    days: 47,
    slug: 'live-standings',
    headline: 'New: standings that move while they play',
    excerpt: 'Places in your league and among all teams now follow every putt.',
    body: `<p>Open the <b>Standings</b> tab during a round and put the phone on the table. Rows that change glow for a moment.</p>
<p>Live standings come with Complete teams. <a href="/golf/razevivez/register">See what each package includes</a>.</p>`,
  },
  {
    days: 52,
    slug: 'fantasy-bucks',
    headline: 'Where to find your Fantasy Buck$',
    body: `<p>Your balance stands in the settings. 3,200 buy ten trades, 6,000 buy twenty, and the shop has things that do not fit into a phone.</p>`,
  },
  {
    days: 64,
    slug: 'safe-passwords',
    headline: 'Nobody from our team will ask for your password',
    excerpt: 'Not by mail, not by phone, not in a league message.',
    body: `<p>If somebody does, <a href="mailto:help@qorvanta.example">write to us</a> and change it. It takes a minute under Settings, Account.</p>`,
  },
  {
    days: 69,
    slug: 'leagues',
    headline: 'Maple, Juniper, Aspen or Willow?',
    excerpt: 'How teams are placed, and why you cannot choose your opponents.',
    body: `<p>Three leagues play in eight divisions of four teams, and their places are taken. The Willow League has no divisions and room for everybody who joins, so friends who register together play together.</p>`,
  },
  {
    days: 81,
    slug: 'salaries',
    headline: 'How salaries are made',
    excerpt: 'They are set once, before the season, and stay.',
    inList: true,
    body: `<p>Last year&rsquo;s earnings, this year&rsquo;s schedule and a good deal of arguing. A golfer who turns out better than his price is a bargain for the <b>whole season</b>.</p>`,
  },
  {
    days: 88,
    slug: 'first-lineup',
    headline: 'Your first lineup: mistakes we all made',
    excerpt: 'Spending everything on three stars is the classic.',
    body: `<p>The six dearest golfers do not fit under $100 million. Not even close. Start with the two you believe in most, then look for golfers <i>who play every week</i>.</p>`,
  },
  {
    days: 95,
    slug: 'app-update',
    headline: 'A new version of the app is out',
    excerpt: 'Faster lists, a dark look and fewer taps to trade.',
    body: `<p>You have probably got it already. If not, look in your phone&rsquo;s store or read <a href="https://www.qorvanta.example/golf/whats new.html">what has changed</a>.</p>`,
  },
  {
    days: 103,
    slug: 'schedule',
    headline: 'The schedule: 18 weeks, 3 playoff rounds',
    excerpt: 'One week has two tournaments and one has none.',
    body: `<p>It starts at Brindlemoor and ends with the <b>Qorvanta Final</b>. The full list is under <a href="/golf/razevivez/schedule">Schedule</a>; golfers who rest that week are marked &ldquo;Bye&rdquo;.</p>`,
  },
  {
    days: 112,
    slug: 'season-pass',
    headline: 'One pass for the whole year',
    excerpt: 'A complete entry, and four certificates in place of two.',
    body: `<p>The Annual Season Pass brings one complete team into every game of ours. If you play more than one sport, it has paid for itself by summer.</p>`,
  },
  {
    days: 121,
    slug: 'registration-open',
    headline: 'Registration is open',
    excerpt: 'Same leagues, new golfers, no excuses.',
    body: `<p>Bring back last year&rsquo;s team name before somebody else does: <a href="/golf/razevivez/register">register now</a>.</p>`,
  },
  {
    days: 133,
    slug: 'rule-changes',
    headline: 'Three small changes to the rules',
    excerpt: 'Playoff caps, tie-breaks and the last round.',
    inList: true,
    body: `<p>1. Division winners and runners-up get a higher salary cap in the playoffs.<br>2. Equal records are separated by season points.<br>3. The last playoff round counts a tenth, so that one lucky week does not decide a year.</p>`,
  },
  {
    days: 150,
    slug: 'thank-you',
    headline: 'Thank you for a great season',
    excerpt: 'See you on the first tee.',
    body: `<p>More teams than ever, more trades than ever, and about the same number of complaints. We are proud of all three.</p>`,
  },
]
