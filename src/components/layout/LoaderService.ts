import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { OwnText } from '@/components/markup/ownText'

/** Milliseconds before the overlay appears. Shorter waits don't need one. */
const PATIENCE = 400

/** The overlay that tells the member what the app is waiting for. */
export const useLoaderService = defineStore('LoaderService', () => {
  /** The overlay's text; empty while no overlay is wanted. */
  const loading = ref<string | OwnText>('')
  const open = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Opens the overlay if the wait lasts. If it is open already, only its text changes. */
  function show(text?: string | OwnText | boolean): void {
    loading.value = (text !== true && text) || loading.value || 'Loading…'
    timer ??= setTimeout(() => {
      timer = undefined
      open.value = true
    }, PATIENCE)
  }

  /** Changes the text of an open overlay, or opens one. `false` or an empty text hides it. */
  function update(text?: string | OwnText | false | null): void {
    if (text === undefined || text === null) return
    if (!text) {
      if (open.value) hide()
    } else if (open.value) loading.value = text
    else show(text)
  }

  function hide(): void {
    clearTimeout(timer)
    timer = undefined
    open.value = false
    loading.value = ''
  }

  const isShown = () => open.value

  return { loading, open, show, update, hide, remove: hide, isShown }
})
