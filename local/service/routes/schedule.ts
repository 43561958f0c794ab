/*
 * Shows the tournaments of a period, or a single one with the golfers in its field and their
 * points. Period and event come from the path or, at the script address, from the query.
 */
import { Refusal, type Answer, type Ask, type Route, type World } from '../types'
import { golferRecord, pointsLines, tournamentRecord, tournamentsOf } from '../world/records'
import { resultOf } from '../world/scoring'

export const routes: Route[] = [
  {
    method: 'GET',
    path: '/scripts/showschedule.cgi',
    needs: 'member',
    // The same path is also an alias of the route for a whole period; the `event` parameter tells
    // the two apart.
    when: ({ params }) => params.has('event'),
    answer: tournament,
  },
  {
    method: 'GET',
    path: '/golf/razevivez/schedule/:period',
    aliases: ['/scripts/showschedule.cgi'],
    needs: 'open',
    answer: period,
  },
  {
    method: 'GET',
    path: '/golf/razevivez/schedule/:period/:event',
    needs: 'member',
    answer: tournament,
  },
]

function period({ parts, params }: Ask, world: World): Answer {
  // If the path and the query both lack a period, Number(null) asks for period 0.
  const tournaments = tournamentsOf(world, Number(parts.period ?? params.get('week')))
  if (!tournaments.length) return {}
  return { event: tournaments.map((tournament) => tournamentRecord(world, tournament)) }
}

function tournament({ parts, params }: Ask, world: World): Answer {
  const week = Number(parts.period ?? params.get('week'))
  const id = parts.event ?? params.get('event')
  const tournament = tournamentsOf(world, week).find((one) => one.id === id)
  if (!tournament) throw new Refusal('Event not found.')
  // If the field is hidden, the reply has no `player` at all, rather than an empty list.
  return {
    week,
    event: tournamentRecord(world, tournament),
    ...(!tournament.hidesField && {
      player: tournament.field.map((golfer) => ({
        ...golferRecord(world, golfer, week),
        stats: pointsLines(resultOf(world, golfer, week)),
      })),
    }),
  }
}
