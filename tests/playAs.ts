import { listen } from '@/app/events'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { startGameServer } from './gameServer'

/** Signs in a member and selects one of their teams. Waits until the app has loaded the teams' points and ranks. */
export async function playAs(user: string, team: string, scene?: string) {
  const server = startGameServer(scene)
  const login = useLoginService()
  await useGameService().load()
  const settled = new Promise<void>((done) => listen('event:login', done))
  await login.login({ email: `${user}@example.com`, password: 'birdie18' })
  await settled
  login.setTeam(team)
  server.sent.length = 0
  /** Returns the record of the selected team as it is now. */
  const record = () => login.getSelectedTeam()!
  return { ...server, record }
}
