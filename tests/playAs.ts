import { vi } from 'vitest'
import { listen } from '@/app/events'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { startGameServer } from './gameServer'

/** Signs in a member of the game and selects a team. Waits until its points and ranks have loaded. */
export async function playAs(user: string, team: string, scene?: string) {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  const server = startGameServer(scene)
  const login = useLoginService()
  await useGameService().load()
  const settled = new Promise<void>((done) => listen('event:login', done))
  await login.login({ email: `${user}@example.com`, password: 'birdie18' })
  await settled
  login.setTeam(team)
  server.sent.length = 0
  /** Returns the selected team's record, which all screens share. */
  const record = () => login.getTeam()!
  return { ...server, record }
}
