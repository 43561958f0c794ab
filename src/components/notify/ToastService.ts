import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import { speak } from '@/components/flash/speak'
import { useSettingsService } from '@/app/settings/SettingsService'
import './toast.css'

const log = logger('ToastService')

const DELAY = 500
const SHOWN_FOR = 2000

/** Short messages at the bottom of the screen that need no answer, one at a time. */
export const useToastService = defineStore('ToastService', () => {
  /** The toast that is waiting or on show; a late report of an older one finds another here. */
  let current: { timer?: ReturnType<typeof setTimeout>; shown: boolean } | undefined
  let element: HTMLElement | undefined

  /** Shows the message in a moment, in place of one that still waits. False for a blank one. */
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
      document.body.append(element)
    }
    element.textContent = text
    speak(text)
    element.className = 'toast toast-show'
  }

  const clearPage = () => element?.classList.replace('toast-show', 'toast-hide')

  /** The phone's own toasts can be used now: they would cover another app while this one is paused. */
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
    // One that came while the app was paused is in the page, also on a phone with toasts of its own.
    clearPage()
    if (canShow()) bridge().toast!.hide()
  }

  listen('app:offline', () => {
    // Phones lose theirs on the way; a desk seldom does.
    if (bridge().platform.native && !isShowing()) notify('No internet connection')
  })
  listen('app:online', cancel)

  return { notify, canShow, isShowing, cancel }
})
