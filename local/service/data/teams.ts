import { list } from './list'

/**
 * Leagues with 32 teams each. The teams get the ids 1501, 1502 and so on. If a league has divisions, each line of
 * names is a division.
 */
export const leagues: { id: string; name: string; divisions: boolean; teams: string[] }[] = [
  {
    id: '701',
    name: 'Maple League',
    divisions: true,
    teams: list(`
      Fairway Foxes, Bogey Bunch, The Birdies, Sand Wedge Society,
      Nine Iron Nomads, Putt Pirates, Rough Riders Out, Tee Time Tigers,
      Divot Diggers, Chip & Charge, Mulligan Militia, Back Nine Badgers,
      Bunker Buddies, Eagle Eyed Ellas, Slice of Heaven, Green Jacketeers,
      Dogleg Dynamos, Lost Ball Legion, Grip It Gang, Shank Redemption,
      Caddie Shackles, Flagstick Flyers, Backspin Bandits, Hook Line Sinkers,
      Dew Sweepers, Gimme Gimme Gimme, Water Hazards, Par Wars,
      Turf Turtles, Ace Placers, Sunday Pins, Cart Path Kings
    `),
  },
  {
    id: '702',
    name: 'Juniper League',
    divisions: true,
    teams: list(`
      Juniper Jacks, Weekend Hackers, Long Drive Larks, Fore Warned,
      Birdie Bandwagon, Links Lynxes, Seven Irons, Plugged Lies,
      Fringe Benefits, Waggle Wagon, Two Putt Troupe, Yips & Yaps,
      Clubhouse Crows, Wind Cheaters, Rake the Trap, Provisional Ball,
      Hole in Fun, Stymied, Albatross Alley, Knockdown Shots,
      Ax, Pin Seekers, The Nineteenth, Scramble Eggs,
      Overcooked Draws, Topped It Again, Playing Through, Ball Markers,
      Slow Play Saints, Casual Water, Punch Out Crew, Cross Handed
    `),
  },
  {
    id: '703',
    name: 'Aspen League',
    divisions: true,
    teams: list(`
      Aspen Aces, Tap In Tappers, Sticks and Tees, Fescue Rescue,
      Loose Impediments, Ground Under Repair, Lag Putters, Wormburners,
      Dimple Dynasty, Stimp Eleven, Persimmon Few, Forecaddies,
      The Society of Unusually Patient Putters, Blind Tee Shots, Sweet Spotters, Half Swing Heroes,
      Bump and Runners, Early Starters, Front Nine Ferrets, Chunky Wedges,
      Double Breakers, Out of Bounds, Azalea Corners, Greenside Geese,
      Penalty Droppers, Grip Gripes, Flop Shop, Range Rats,
      Temporary Greens, Snowmen, Sandbaggers Inc, Four Balls
    `),
  },
  {
    id: '704',
    name: 'Willow League',
    divisions: false,
    teams: list(`
      Willow Wanderers, Gorse Whisperers, Hybrid Theory Club, Cut Makers,
      Moving Day, Tin Cup Cousins, Ready Golf, Pitch Marks,
      Scorecard Sages, Tempo Tantrums, Wet Gloves, Shotgun Starters,
      Stableford Stable, Nassau Nine, Skins Gamers, Broken Tees,
      Low Runners, Local Rules, Honours Even, Dormie Mice,
      Match Players, Spike Marks, Halfway House, Hole Hogs,
      Cleek Clique, Mashie Mashers, Niblick Nibblers, Brassie Band,
      Spoon Feeders, Baffling Spoons, Lone Pine, Brand New Spikes
    `),
  },
]

/**
 * The codes of the divisions, from which the app makes their names: Alder, Birch, Cedar, Dogwood, Elm, Fir, Hickory
 * and Larch.
 */
export const divisions = ['AV', 'BI', 'CE', 'DW', 'EL', 'FI', 'HK', 'LR']

/** Names for the owners of all other teams. Each combination of first and last name is used once. */
export const owners = {
  first: list(`
    Odile, Imre, Marcus, Tilda, Ephraim, Rosalind, Gunnar, Priya, Callum, Yvette, Santos, Beatrix, Wendell,
    Noemi, Grady, Ines
  `),
  last: list(`
    Farrowgate, Dell, Quist, Hollowell, Brandreth, Szekler, Oakhanger, Pym, Lattimer, Vosper, Teague,
    Ruddock, Maddern, Inkpen, Gatehouse, Larkham, Penhallow
  `),
}
