import { useRouter } from 'vue-router'
import { logger } from '@/app/logger'
import { isUnreachable } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { listed } from '@/components/layout/form/formatters'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask, tell } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import type { Member } from '@/components/login/memberRecord'
import { useMember } from '@/components/member/useMember'
import { useToastService } from '@/components/notify/ToastService'
import { useAccountChangeService } from './AccountChangeService'

const log = logger('MyAccountCtrl')

const NO_ANSWER =
  'Your account may have been deleted already, but no confirmation has arrived. Please try again.'

interface Form {
  form: { oldpass: string }
  verify(password: string): Promise<boolean>
  close(): void
}

/** Deletes the account after a last question. */
export function useAccountDeletion({ form, verify, close }: Form) {
  const router = useRouter()
  const login = useLoginService()
  const loader = useLoaderService()
  const changes = useAccountChangeService()
  const { member } = useMember()

  /** The deletion request, if unanswered. It is sent again without a password check: the account may be gone. */
  let unanswered: Record<string, unknown> | undefined

  async function confirmDelete(): Promise<void> {
    const { oldpass } = form
    const answer = await ask<'cancel' | 'confirm'>({
      title: 'Confirm Deletion',
      text: `${lossesOf(member.value)}Are you sure you want to continue?\nYour account cannot be restored.`,
      choices: { cancel: 'Cancel', confirm: 'Confirm' },
      destructive: 'confirm',
      alarm: true,
    })
    if (answer !== 'confirm') return close()
    if (!useSettingsService().online) return void useToastService().notify('Not connected')
    changes.hold()
    loader.show('Verifying…')
    // After a deletion the server answers as if nobody were signed in. The check proves that the member still is.
    if (!unanswered && !(await verify(oldpass))) return
    loader.update('Removing…')
    const end = unanswered ?? { ...changes.gather(), oldpass, active: 'N' }
    try {
      // A repeat is harmless, and tells whether the account is gone if only the reply got lost.
      await login.update(end).catch((reason) => {
        if (!isUnreachable(reason)) throw reason
        return login.update(end)
      })
    } catch (reason) {
      log.warn('Account not deleted:', reason)
      unanswered = isUnreachable(reason) ? end : undefined
      loader.hide()
      return tell('Delete Account', unanswered ? NO_ANSWER : 'Account removal failed.')
    }
    login.logout()
    close()
    useToastService().notify('Account deleted')
    await router.replace('/')
  }

  return { confirmDelete }
}

/** "By deleting your account, you will lose access to all of your teams and QOR Fantasy Buck$." */
function lossesOf(member: Partial<Member> = {}): string {
  const losses = [
    member.teams?.length && 'all of your teams',
    member.trades && 'remaining prepaid trades',
    member.fantasybucks && 'QOR Fantasy Buck$',
  ].filter((loss) => typeof loss === 'string')
  if (!losses.length) return ''
  const your = losses[0]!.includes('your') ? '' : 'your '
  return `By deleting your account, you will lose access to ${your}${listed(losses)}.\n\n`
}
