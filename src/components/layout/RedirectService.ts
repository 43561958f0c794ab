import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { replaceAddress } from '@/app/router'
import { useSplashScreenService } from './SplashScreenService'

export const useRedirectService = defineStore('RedirectService', () => {
  let target = ''
  let timer: ReturnType<typeof setTimeout> | undefined

  /**
   * Opens an address of the app after `delay` ms. A second call meanwhile changes the address but not the time. An
   * empty address cancels.
   */
  function go(url: string, delay = 0): void {
    if (!url) return cancel()
    target = url
    timer ??= setTimeout(arrive, delay || 0)
  }

  function arrive(): void {
    timer = undefined
    const splash = useSplashScreenService()
    if (splash.isShown()) setTimeout(() => splash.hide(), 250)
    const address = `${target.startsWith('/') ? '' : '/'}${target}`
    // Replace the start screen in the history: going back to it would only redirect the member again.
    if (['', '#/'].includes(location.hash)) replaceAddress(address)
    else location.hash = address
  }

  function cancel(): void {
    clearTimeout(timer)
    timer = undefined
  }

  const isActive = () => timer !== undefined

  let kept = ''
  /** Keeps an address that the member wants to open, until their sign-in is restored. */
  const keep = (address: string) => void (kept = address)
  listen('event:logout', () => keep(''))

  /** Opens the kept address, or My Teams if there is none. */
  function goOn(): void {
    go(kept || '/member/teams')
    keep('')
  }

  return { go, cancel, isActive, keep, goOn }
})
