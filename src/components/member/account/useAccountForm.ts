/*
 * Runs the window in which the member edits one part of the account. Opening a form holds the
 * waiting changes and fills the fields from them; submitting checks the input, waits for a
 * connection and confirms the current password if one was typed. The result goes to the change
 * service, not straight to the server, so the window closes before the server has answered. Every
 * way of closing ends in the same cleanup, which drops unsaved changes, empties the form and lets
 * the service plan again. Deletion takes its own path but shares the form and the password check.
 */
import { reactive, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { closeKeyboard } from '@/app/keyboard'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { tell } from '@/components/layout/popup'
import { useMember } from '@/components/member/useMember'
import { useToastService } from '@/components/notify/ToastService'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useAccountChangeService } from './AccountChangeService'
import { emptyForm, type FormName } from './accountForms'
import { waitForConnection } from './waitForConnection'
import { problemsWith, readForm } from './readForm'
import { useAccountDeletion } from './useAccountDeletion'
import { usePasswordCheck } from './usePasswordCheck'

/** The forms of the account, one at a time in a window. */
export function useAccountForm() {
  const router = useRouter()
  const settings = useSettingsService()
  const loader = useLoaderService()
  const changes = useAccountChangeService()
  const { member, teams } = useMember()

  const name = ref<FormName>('name')
  const isOpen = ref(false)
  /** The account row that shows a spinner until its form is open. */
  const activated = ref<FormName | false>(false)
  const form = reactive(emptyForm())
  const invalid = ref<Record<string, string>>({})
  /** Whether the member has saved the form. If they close it in any other way, its unsent changes are dropped. */
  let isSaved = false

  // ------------------------------------------------------------- the window

  /** Opens a form. It is empty except for changes that haven't been saved yet. */
  async function editAccount(wanted: FormName): Promise<void> {
    if (!settings.online) {
      return tell('Not Connected', 'You must be connected to the internet to continue.')
    }
    changes.hold()
    const { fields = {}, refused = {} } = changes.find(wanted) ?? {}
    // The form has one field for the name, so both parts are joined: 'Rowan' and 'Ash' become
    // 'Rowan Ash'. A waiting new password is left out and never shown again.
    const { firstname, lastname, password: _, ...known } = fields
    const fullname = [firstname, lastname].filter(Boolean).join(' ')
    // `emptyForm()` comes before the known fields, so nothing typed into another form remains.
    Object.assign(form, emptyForm(), known, { fullname })
    // The server refuses the parts of a name, but the message has to appear at `fullname`.
    const badName = refused.firstname ?? refused.lastname
    invalid.value = badName ? { fullname: badName } : refused
    name.value = activated.value = wanted
    isSaved = false
    isOpen.value = true
  }

  function shown(): void {
    activated.value = false
    const location = `/myaccount/${member.value?.id}/${name.value}`
    useAnalyticsService().trackView({ location, title: 'My Account' })
  }

  function close(): void {
    isOpen.value = false
  }

  function closed(): void {
    activated.value = false
    if (!isSaved) changes.drop(name.value)
    Object.assign(form, emptyForm())
    changes.plan()
  }
  // With `sync` the cleanup runs inside the assignment to `isOpen`. A batched watcher would miss a
  // form that is closed and opened again in the same tick, and its old changes would stay.
  watch(isOpen, (now) => now || closed(), { flush: 'sync' })

  // ------------------------------------------------------------- the present password

  const { verify, startAnew } = usePasswordCheck({
    refused(text) {
      form.oldpass = ''
      invalid.value = { ...invalid.value, oldpass: text }
    },
    async lockedOut() {
      // Closing first drops the unsaved change and empties the form before the member reads the
      // message.
      close()
      await tell(
        'Account Error',
        "Sorry, you've exceeded the maximum number of login attempts for this account.\n\n" +
          "Let's try to recover your password, shall we?",
      )
      void router.push('/member/forgot')
    },
  })

  // ------------------------------------------------------------- saving

  async function save(visit: AbortSignal): Promise<void> {
    // Read before the first wait, so what is saved is what was checked, even if the form changes
    // meanwhile.
    const fields = readForm(name.value, form)
    const { oldpass } = form
    invalid.value = problemsWith(fields, teams.value, (pack, place) => {
      // States count only until the season starts: an address in 'WA' can be refused before it and
      // is accepted afterwards.
      return !useGameService().hasStarted() && useRegistrationService().isBlocked(pack, place)
    })
    if (Object.keys(invalid.value).length) return
    closeKeyboard()
    if (!settings.online) {
      useToastService().notify('Not connected')
      if (!(await waitForConnection(visit))) return
    }
    if (oldpass) {
      loader.show('Validating…')
      // The member may have left the screen during the check. Then nothing is saved, even if the
      // password was right.
      if (!(await verify(oldpass)) || visit.aborted) return
    }
    changes.save(name.value, fields, oldpass || undefined)
    // Must be set before `close()`, whose cleanup runs at once and would otherwise drop the change
    // just saved.
    isSaved = true
    close()
  }

  const { confirmDelete } = useAccountDeletion({ form, verify, close })

  function submit(visit: AbortSignal): Promise<void> {
    // Problems from the last try, or from an earlier refusal by the server, mustn't remain beside
    // the new result.
    invalid.value = {}
    return name.value === 'delete' ? confirmDelete() : save(visit)
  }

  onScreen({ shown: startAnew })

  return {
    name,
    isOpen,
    activated,
    form,
    invalid,
    editAccount,
    shown,
    close,
    submit,
  }
}

export type AccountFormState = ReturnType<typeof useAccountForm>
