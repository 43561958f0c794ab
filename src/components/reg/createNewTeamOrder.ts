import { ref } from 'vue'
import { broadcast } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { isRefused } from '@/app/request'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { sendLineup } from '@/components/payment/checkout/sendLineup'
import type { CheckoutRequest, Receipt, Sale } from '@/components/payment/types'
import { memberFields, newAccountFields } from './accountFields'
import type { RegistrationForm } from './RegistrationFormService'

const log = logger('RegistrationService')

/** Orders a new team and saves its lineup. */
export function createNewTeamOrder() {
  const login = useLoginService()
  /** Why the new team's lineup couldn't be saved. The team itself exists. */
  const problems = ref<string[]>([])

  /** Pays for the package and creates the team. While this is running, further taps do nothing. */
  function register(
    form: RegistrationForm,
    order: Pick<CheckoutRequest, 'choice' | 'renew' | 'store' | 'direct'>,
  ) {
    const member = login.getMember()
    const account = member ? { email: member.email } : newAccountFields(form)
    const places = form.roster?.flatMap(({ id, player }) => (player ? [[id, player.id]] : [])) ?? []
    return useCheckoutService().pay({
      ...order,
      kind: 'team',
      details: { ...account, teamname: form.teamname },
      account: member && memberFields,
      deliver: (reply) => settle(Object.fromEntries(places), reply),
    })
  }

  async function settle(places: Params, { team, sale }: Receipt): Promise<Sale> {
    problems.value = []
    const id = ((isRecord(team) && team.id) || sale.teamid) as Team['id'] | undefined
    if (!id) throw new Error('Registration failed.')
    login.setTeam(id)
    const saved = Object.keys(places).length ? await saveLineup(id, sale, places) : {}
    return { ...sale, ...saved, teamid: String(id) }
  }

  async function saveLineup(team: Team['id'], sale: Sale, places: Params): Promise<Partial<Sale>> {
    try {
      const reply = await sendLineup(team, sale, places, { type: 'register' })
      if (isRecord(reply.member)) login.updateMember(reply.member)
      broadcast('event:updateRoster')
      return isRecord(reply.sale) ? reply.sale : {}
    } catch (reason) {
      log.warn('Lineup not saved:', reason)
      if (!isRefused(reason) && (await triesAgain())) return saveLineup(team, sale, places)
      problems.value = [isRefused(reason) ? reason.message : 'Roster not saved.']
      return {}
    }
  }

  /**
   * Asks the member whether to save the new team's lineup again. The server doesn't have it yet, so otherwise they
   * would have to pick their golfers again.
   */
  async function triesAgain(): Promise<boolean> {
    const loader = useLoaderService()
    loader.hide()
    const answer = await ask({
      title: 'Roster Not Saved',
      text: 'Your team is signed up, but its golfers could not be saved. Check your connection and try again.',
      choices: { later: 'Not Now', again: 'Try Again' },
    })
    if (answer === 'again') loader.show('Saving…')
    return answer === 'again'
  }

  return {
    register,
    getErrors: () => problems.value,
    clearErrors: () => void (problems.value = []),
  }
}
