import { computed, ref } from 'vue'
import { onScreen } from '@/app/screen'
import { suggestName } from './suggestName'
import { nameProblem, proposedName, tidyName } from './teamName'
import { useSignUp } from './useSignUp'

/** The name field of a new team. It shows a proposal, which counts once the member leaves the field or taps "Next". */
export function useTeamName() {
  const { form } = useSignUp()
  const suggested = ref<string>()
  const proposal = computed(() => suggested.value ?? proposedName(form))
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

  /** Takes over the name as shown. An empty field gets the proposal. */
  function settle(): void {
    isEditing.value = false
    form.teamname = tidyName(name.value) || proposal.value
  }

  return {
    name,
    isEditing,
    /** The member has accepted or changed the proposal. */
    isSet: computed(() => form.teamname !== undefined),
    problem: computed(() => nameProblem(name.value)),
    settle,
  }
}
