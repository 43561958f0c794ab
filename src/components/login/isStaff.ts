import { sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from './LoginService'

/** The member may open the diagnostics screen: a staff e-mail address, or the reviewer's account. */
export function isStaff(): boolean {
  const { id, email = '' } = useLoginService().getMember() ?? {}
  const { reviewerId, staffDomain } = useSettingsService()
  const domain = /.@([^@]+)$/.exec(email)?.[1]
  const worksHere = !!staffDomain && domain?.toLowerCase() === staffDomain.toLowerCase()
  return worksHere || (!!reviewerId && sameId(id, reviewerId))
}
