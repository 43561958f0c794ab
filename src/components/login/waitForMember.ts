import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService, type Member } from './LoginService'

/** The signed-in member. At the start of the app, waits for the stored sign-in. */
export async function waitForMember(): Promise<Member | undefined> {
  const login = useLoginService()
  if (!login.isLoggedIn() && useSettingsService().get('authid')) await login.restore().catch(() => {})
  return login.getMember()
}
