import { computed, ref } from 'vue'
import { onScreen } from '@/app/screen'
import { suggestName } from './suggestName'
import { nameProblem, proposedName, tidyName } from './teamName'
import { useSignUp } from './useSignUp'

/** A name to begin with. It becomes the team's own once somebody has looked at it, or goes on with it. */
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

  /** Done with the field: an empty one gets the proposal back. */
  function settle(): void {
    isEditing.value = false
    form.teamname = tidyName(name.value) || proposal.value
  }

  return {
    name,
    isEditing,
    /** Somebody has given the team its name. */
    isSet: computed(() => form.teamname !== undefined),
    problem: computed(() => nameProblem(name.value)),
    settle,
  }
}
