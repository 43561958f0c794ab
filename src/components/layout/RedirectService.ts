import { defineStore } from 'pinia'
import { replaceAddress } from '@/app/router'
import { useSplashScreenService } from './SplashScreenService'

export const useRedirectService = defineStore('RedirectService', () => {
  let target = ''
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Opens an app address after `delay` ms. While one waits, another only takes its place; '' cancels. */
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
    // Whoever came back to the start screen would only be sent on again.
    if (['', '#/'].includes(location.hash)) replaceAddress(address)
    else location.hash = address
  }

  function cancel(): void {
    clearTimeout(timer)
    timer = undefined
  }

  const isActive = () => timer !== undefined

  return { go, cancel, isActive }
})
