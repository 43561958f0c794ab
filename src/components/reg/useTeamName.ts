import { computed, ref } from 'vue'
import { onScreen } from '@/app/screen'
import { splitName } from '@/components/layout/form/splitName'
import { useLoginService } from '@/components/login/LoginService'
import { suggestName } from './suggestName'
import { nameProblem, proposedName, tidyName } from './teamName'
import { useSignUp } from './useSignUp'

/**
 * The field for the name of a new team. It shows a suggestion, which the member accepts by leaving the field or
 * tapping "Next".
 */
export function useTeamName() {
  const { form } = useSignUp()
  const member = () => useLoginService().getMember()
  const suggested = ref<string>()
  const proposal = computed(
    () => suggested.value ?? proposedName(member() ?? { ...form, ...splitName(form.fullname ?? '') }),
  )
  const isEditing = ref(false)

  const name = computed({
    get: () => form.teamname ?? proposal.value,
    set: (text) => (form.teamname = text),
  })

  onScreen({
    async entering() {
      isEditing.value = false
      if (form.teamname === undefined) suggested.value = await suggestName()
    },
  })

  /** Saves the name in the field. If the field is empty, saves the suggested name. */
  function settle(): void {
    isEditing.value = false
    form.teamname = tidyName(name.value) || proposal.value
  }

  return {
    name,
    isEditing,
    /** True if the member has accepted the suggestion or typed a name. */
    isSet: computed(() => form.teamname !== undefined),
    problem: computed(() => nameProblem(name.value)),
    settle,
  }
}
