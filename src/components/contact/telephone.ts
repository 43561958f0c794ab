import { ref, watch, type Directive, type Ref } from 'vue'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { tell } from '@/components/layout/popup'
import type { offerOperations } from '@/components/markup/operations'

const log = logger('Telephone')

/** Whether the device can call. Some phones take a moment to answer, so this can change. */
export function useCanCall(): Ref<boolean> {
  const { debug, inApp } = useSettingsService()
  const canCall = ref(true)
  if (debug) return canCall
  if (!inApp || bridge().platform.virtual) canCall.value = false
  else {
    hasPhone().then(
      (answer) => (canCall.value = answer),
      (reason) => log.warn('Cannot ask for a phone:', reason),
    )
  }
  return canCall
}

async function hasPhone(): Promise<boolean> {
  const { telephony } = bridge()
  if (!telephony) return true
  const type = await telephony.phoneType()
  return Boolean(type) && type !== 'NONE'
}

/** Lets the screen's texts call customer service (`callSupport`). Where the device can't call, they show the plain number. */
export function offerCalls(operations: ReturnType<typeof offerOperations>): void {
  const callSupport = () => call(useSettingsService().supportPhone)
  watch(
    useCanCall(),
    (canCall) => {
      if (canCall) operations.callSupport = callSupport
      else delete operations.callSupport
    },
    { immediate: true },
  )
}

/** Opens the phone's dialer with the number, if the device can call. */
export async function call(digits: string): Promise<void> {
  if (!useSettingsService().inApp || bridge().platform.virtual) return
  try {
    if (!(await hasPhone())) return
  } catch (reason) {
    log.warn('Cannot ask for a phone:', reason)
    return
  }
  if (!bridge().systemBrowser?.openOutside(`tel:${digits}`))
    await tell('Access Denied', 'Cannot call at this time.')
}

const numbers = new WeakMap<HTMLElement, string>()

/**
 * Makes an element call when tapped: `v-call-number="'(555) 555-0100'"`. Without a number it calls customer service.
 */
export const vCallNumber: Directive<HTMLElement, string | undefined> = {
  mounted(element, { value }) {
    remember(element, value)
    element.addEventListener('click', (event) => {
      const digits = numbers.get(element)
      const plain = !(event.button > 0 || event.ctrlKey || event.metaKey || event.shiftKey)
      if (!digits || !plain || element.hasAttribute('target')) return
      event.preventDefault()
      void call(digits)
    })
  },
  updated: (element, { value }) => remember(element, value),
}

function remember(element: HTMLElement, number?: string): void {
  const digits = (number || useSettingsService().supportPhone).replace(/\D/g, '')
  if (digits.length === 10 || digits.length === 11) numbers.set(element, digits)
  else {
    numbers.delete(element)
    log.warn(`Invalid phone number: ${digits}`)
  }
}
