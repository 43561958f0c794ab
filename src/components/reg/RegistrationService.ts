import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { isRecord, sameId } from '@/app/readers'
import { exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService, type Member } from '@/components/login/LoginService'
import { createEligibility } from './createEligibility'
import { createNewTeamOrder } from './createNewTeamOrder'

const log = logger('RegistrationService')

/** Checks the account, orders the team, and knows who may sign up. */
export const useRegistrationService = defineStore('RegistrationService', () => {
  const settings = useSettingsService()
  const login = useLoginService()

  /**
   * Signs in if there is an account with the typed e-mail address. Returns `undefined` if there is none, and rejects
   * if the password is wrong.
   */
  async function check(
    { email, password }: { email?: string; password?: string },
    signal?: AbortSignal,
  ): Promise<Member | undefined> {
    if (!password) throw new Error('No password provided.')
    const { member } = await exchange({
      action: 'POST',
      url: `${settings.sslUrl}/javascript/checkauth.cgi`,
      data: { source: settings.source, email, password },
      signal,
    })
    if (!isRecord(member) || !member.id) return undefined
    if (!sameId(login.getMember()?.id, member.id)) {
      const { auth, password: _, answer: __, ...account } = member
      login.updateMember({ ...account, token: auth ?? account.token }, true)
      await login.reload().catch((reason) => log.warn('Member not loaded:', reason))
    }
    return login.getMember()
  }

  return { check, ...createEligibility(), ...createNewTeamOrder() }
})
