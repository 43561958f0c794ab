import { sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from './LoginService'

/** Works for the game: may look behind the app's screens. Without a setting for them nobody does. */
export function isStaff(): boolean {
  const { id, email = '' } = useLoginService().getMember() ?? {}
  const { reviewerId, staffDomain } = useSettingsService()
  const domain = /.@([^@]+)$/.exec(email)?.[1]
  const worksHere = !!staffDomain && domain?.toLowerCase() === staffDomain.toLowerCase()
  return worksHere || (!!reviewerId && sameId(id, reviewerId))
}
