import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import { speak } from '@/components/flash/speak'
import { useSettingsService } from '@/app/settings/SettingsService'
import './toast.css'

const log = logger('ToastService')

/** Milliseconds before a toast appears, and for which it is shown. */
const DELAY = 500
const SHOWN_FOR = 2000

/** Short messages at the bottom of the screen that need no answer, one at a time. */
export const useToastService = defineStore('ToastService', () => {
  /** The toast that waits or is shown. */
  let current: { timer?: ReturnType<typeof setTimeout>; shown: boolean } | undefined
  let element: HTMLElement | undefined

  /** Shows the message soon, in place of one that still waits. Returns false for a blank message. */
  function notify(message?: string | null): boolean {
    if (current && !current.shown) cancel()
    const text = message?.trim()
    if (!text) return false
    const toast = { shown: false, timer: setTimeout(() => show(text, toast), DELAY) }
    current = toast
    return true
  }

  async function show(text: string, toast: NonNullable<typeof current>): Promise<void> {
    toast.shown = true
    clearPage()
    if (canShow()) {
      // Screen readers read toasts aloud on Android, but not on iPhones.
      if (bridge().platform.name === 'ios') speak(text)
      try {
        await bridge().toast!.show(text, { long: false, position: 'bottom' })
      } catch (error) {
        log.warn('Cannot show a toast:', error)
      }
    } else {
      place(text)
      await new Promise((resolve) => setTimeout(resolve, SHOWN_FOR))
      if (current === toast) clearPage()
    }
    if (current === toast) current = undefined
  }

  function place(text: string): void {
    if (!element) {
      element = document.createElement('div')
      element.id = 'toast'
      // A screen reader gets the text by `speak`.
      element.ariaHidden = 'true'
      document.body.append(element)
    }
    element.textContent = text
    speak(text)
    element.className = 'toast toast-show'
  }

  const clearPage = () => element?.classList.replace('toast-show', 'toast-hide')

  /** Whether the phone's own toasts can be used now. While this app is paused they would cover another app. */
  function canShow(): boolean {
    const { started, paused } = useSettingsService()
    return started && !paused && bridge().toast !== undefined
  }

  const isShowing = () => current !== undefined

  function cancel(): void {
    const toast = current
    current = undefined
    clearTimeout(toast?.timer)
    if (!toast?.shown) return
    // While the app was paused the toast may have been put into the page, even on phones with their own toasts.
    clearPage()
    if (canShow()) bridge().toast!.hide()
  }

  listen('app:offline', () => {
    if (bridge().platform.native && !isShowing()) notify('No internet connection')
  })
  listen('app:online', cancel)

  return { notify, canShow, isShowing, cancel }
})
