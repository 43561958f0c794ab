interface BlogStory {
  /** How many days ago the post was published. */
  days: number
  title: string
  excerpt: string
  content: string
}

/**
 * Posts of the game's blog. As in a real blog, their markup varies, and links and pictures lead to the blog's own
 * host.
 */
export const blogStories: BlogStory[] = [
  {
    days: 1.2,
    title: 'The case for boring golfers',
    excerpt:
      '<p>Nobody frames a scorecard with eighteen pars. Your fantasy team would. <a href="/2026/the-case-for-boring-golfers/" class="more-link">Continue reading &rarr;</a></p>',
    content: `<p>Nobody frames a scorecard with eighteen pars. Your fantasy team would.</p>
<p>I looked up every golfer on my bench of regrets. They had one thing in common: a highlight reel. The ones I should have kept had none. They made cuts, cashed cheques and went to bed.</p>
<p><strong>My rule since then:</strong> two golfers for my heart, four for my points.</p>`,
  },
  {
    days: 3.1,
    title: 'How I lost by eleven points',
    excerpt: '<p>Eleven. Not eleven thousand. A true story with a sad putt at the end.</p>',
    content: `<h2>How I lost by eleven points</h2>
<p>Eleven. Not eleven thousand.</p>
<p>A tie for 40th is worth a little more than a tie for 41st, and on the last green of the last group a man I had never heard of missed from four feet. My opponent sent me a smiley. I have not answered yet.</p>`,
  },
  {
    days: 5.6,
    title: 'Postcard from the practice green',
    excerpt: '<p>What you hear when you stand next to the putting green for two hours.</p>',
    content: `<p><a href="/api/images/green.svg" class="aligncenter"><img src="/api/images/green.svg" alt="A flag on a green" width="320" height="180" class="size-medium"></a></p>
<p>What you hear when you stand next to the putting green for two hours: not much. A caddie counting. A coach saying &ldquo;again&rdquo;. Once, a laugh.</p>
<p>The ones who talk least stay longest. I wrote down three names and all three are cheap.</p>`,
  },
  {
    days: 9.4,
    title: 'Five trades I would make today',
    excerpt: '<p>And one that I already regret.</p>',
    content: `<ol><li>The star who changes clubs every week, for the one who never does.</li>
<li>Anybody with ice on his wrist, for anybody without.</li>
<li>The name your whole league owns, for the one nobody owns. You cannot catch up with the same team.</li>
<li>The long hitter on a short course.</li>
<li>Your favourite. You know who I mean.</li></ol>
<p>The one I regret? See number five.</p>`,
  },
  {
    days: 13.2,
    title: 'The $1,000 Grand Prize and other things my kids would spend',
    excerpt: '<p>We asked at the breakfast table. The answers: a pony, a pony, and &ldquo;gas&rdquo;.</p>',
    content: `<p>There is a $1,000 Grand Prize in every league, and last year it went to a retired bus driver who had never won anything but a ham.</p>
<p>We asked at the breakfast table what we should do with ours. A pony. A pony. And, from the eldest, &ldquo;gas&rdquo;.</p>`,
  },
  {
    days: 16.9,
    title: 'Reader mail: is my brother cheating?',
    excerpt: '<p>He trades at night, he wins by day. A commissioner answers.</p>',
    content: `<p><em>&ldquo;My brother always knows who will withdraw. Is he cheating?&rdquo;</em></p>
<p>No. He reads the <a href="/tag/injuries/">injury notes</a> before he goes to bed. You could, too.</p>`,
  },
  {
    days: 20.5,
    title: 'Weather is a category',
    excerpt: '<p>Soft greens, hard greens, and why I check the wind before I check the odds.</p>',
    content: `<p>Every tournament page shows four days of weather. Almost nobody scrolls down to it.</p>
<p>Morning wind means the early half of the field suffers. Rain means everybody can stop the ball, so the straight hitters lose their advantage. I am not always right. I am right <b>often enough</b>.</p>`,
  },
  {
    days: 24.8,
    title: 'A league of neighbours',
    excerpt: '<p>Thirty-two teams, one street, and a fence that is no longer spoken of.</p>',
    content: `<p>It started with two of us and a barbecue. Now the whole street plays, the mailman too. League messages have replaced the doorbell.</p>
<p><a href="/api/images/cart.svg"><img src="/api/images/cart.svg" alt="A golf cart on a hill" width="320" height="180"></a></p>
<p>The fence between number 14 and number 16 came up in week three. We do not speak of it.</p>`,
  },
  {
    days: 29.3,
    title: 'What a caddie told me',
    excerpt:
      '<p>&ldquo;Look at his shoes,&rdquo; he said. <a href="/2026/what-a-caddie-told-me/">Continue reading</a></p>',
    content: `<p>&ldquo;Look at his shoes,&rdquo; he said. &ldquo;Clean on the last green means he never left the fairway.&rdquo;</p><p>I have looked at shoes ever since. My wife has questions.</p>`,
  },
  {
    days: 33.7,
    title: 'Halfway there',
    excerpt: '<p>If you are last, this one is for you.</p>',
    content: `<p>If you are last, this one is for you. The playoffs do not care how you got in, and third place in a division of four gets you into the Silver Bowl.</p><p>&nbsp;</p><p>Two good weeks. That is all.</p>`,
  },
  {
    days: 38.6,
    title: 'In praise of the tie',
    excerpt: '<p>Half a win is better than a whole excuse.</p>',
    content: `<p>Half a win is better than a whole excuse. I have tied twice in six seasons and remember both better than any victory.</p>`,
  },
  {
    days: 44.2,
    title: 'Six golfers, one budget: a shopping list',
    excerpt: '<p>I gave my mother $100 million. She came back with change.</p>',
    content: `<p>I gave my mother $100 million. She came back with change and a lineup that beat mine.</p>
<p>Her method: <strong>buy what is fresh, not what is famous.</strong></p>`,
  },
  {
    days: 49.5,
    title: 'Confessions of a Sunday refresher',
    excerpt: '<p>I counted. It was 214 times.</p>',
    content: `<p>I counted how often I opened the Scores tab during the last round. It was 214 times. The scores move by themselves, as I have since been told.</p>`,
  },
  {
    days: 55.1,
    title: 'The golfer nobody wanted',
    excerpt: '<p>He cost five million and lived up to it. Then he did not.</p>',
    content: `<p>He cost five million and lived up to it. For weeks he was the slot I did not look at.</p><p>Then he made a cut. Then another. I would tell you his name, but we play in the same league.</p>`,
  },
  {
    days: 61.4,
    title: 'Trophies we have made ourselves',
    excerpt: '<p>Plywood, gold paint and a great deal of pride.</p>',
    content: `<p><a href="/api/images/trophy.svg" class="alignleft"><img class="size-full" src="/api/images/trophy.svg" alt="A home-made trophy" width="320" height="180"></a></p>
<p>Plywood, gold paint and a great deal of pride. Send us yours; the best one gets a place on this page and ten trades.</p>`,
  },
  {
    days: 67.8,
    title: 'Left-handers, a love letter',
    excerpt: '<p>There are few of them, and I own most.</p>',
    content: `<p>There are few of them, and I own most. No, there is no statistical reason. Yes, I have looked for one.</p>`,
  },
  {
    days: 73.3,
    title: 'How to talk to somebody who has just lost',
    excerpt: '<p>Do not. But if you must, here are three openings.</p>',
    content: `<p>Do not. But if you must:</p><ul><li>&ldquo;Tough luck with the cut.&rdquo;</li><li>&ldquo;Your fourth golfer was great.&rdquo;</li><li>&ldquo;Is that a new car?&rdquo;</li></ul>`,
  },
  {
    days: 79,
    title: 'Why I never trade angry',
    excerpt: '<p>The cooling-off period is called breakfast.</p>',
    content: `<p>The cooling-off period is called breakfast. If I still want him gone after the second coffee, he goes.</p>`,
  },
  {
    days: 86.5,
    title: 'Opening day superstitions',
    excerpt: '<p>Same chair. Same mug. Same result.</p>',
    content: `<p>Same chair. Same mug. Same result, if we are honest. But you should see what happened the year I moved the chair.</p>`,
  },
  {
    days: 92.4,
    title: 'Draft? What draft?',
    excerpt: '<p>A short guide for those who come from other games.</p>',
    content: `<p>You do not draft golfers here, you afford them. Two teams can own the same man, and often do. It is less like an auction and more like a supermarket.</p>`,
  },
  {
    days: 101,
    title: 'My first team was called Team 1',
    excerpt: '<p>On names, good and otherwise.</p>',
    content: `<p>It finished in a place that suited it. A name will not win you a week. But nobody has ever been afraid of Team 1.</p>`,
  },
  {
    days: 117,
    title: 'Winter reading for owners',
    excerpt: '<p>Three books about golf and one about patience.</p>',
    content: `<p>Three books about golf and one about patience. You will need the fourth. Ask your library for anything that has grass stains on it.</p>`,
  },
  {
    days: 139,
    title: 'The off-season, day 40',
    excerpt: '<p>I have started to rank the neighbours&rsquo; dogs.</p>',
    content: `<p>I have started to rank the neighbours&rsquo; dogs by salary. The beagle is overpriced.</p>`,
  },
  {
    days: 188,
    title: 'Champions of last season, in their own words',
    excerpt: '<p>&ldquo;I forgot to trade.&rdquo;</p>',
    content: `<p>&ldquo;I forgot to trade.&rdquo; &mdash; &ldquo;I let my daughter pick.&rdquo; &mdash; &ldquo;Spreadsheets. So many spreadsheets.&rdquo;</p>`,
  },
  {
    days: 246,
    title: 'A short history of the mulligan',
    excerpt: '<p>There are none in this game. People ask.</p>',
    content: `<p>There are none in this game. People ask. Every year, people ask.</p>`,
  },
  {
    days: 320,
    title: 'We moved!',
    excerpt: '<p>New address, same opinions.</p>',
    content: `<p>New address, same opinions. If an old link does not work, try <a href="/archive/">the archive</a>.</p>`,
  },
  {
    days: 380,
    title: 'Hello, golfers',
    excerpt: '<p>The first post. Be kind.</p>',
    content: `<p>The first post. Be kind.</p>`,
  },
]
