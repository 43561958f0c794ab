import { ref } from 'vue'
import { onScreen } from '@/app/screen'
import { useCanCall } from './telephone'
import { trackContact } from './trackContact'

/** The ways to reach customer service. */
export function ContactCtrl() {
  const canCall = useCanCall()
  /** Whether the contact form is open above the screen. */
  const isWriting = ref(false)

  onScreen({ shown: () => trackContact() })

  return { canCall, isWriting, sendEmail: () => (isWriting.value = true) }
}
