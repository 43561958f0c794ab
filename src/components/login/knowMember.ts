import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService, type Member } from './LoginService'

/** Who is signed in. At a start the sign-in of an earlier run may still be on its way. */
export async function knowMember(): Promise<Member | undefined> {
  const login = useLoginService()
  if (!login.isLoggedIn() && useSettingsService().get('authid')) await login.restore().catch(() => {})
  return login.getMember()
}
