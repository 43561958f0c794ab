import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { OwnText } from '@/components/markup/ownText'

/** A wait shorter than this needs no overlay. */
const PATIENCE = 400

/** The overlay that says what the app is waiting for. */
export const useLoaderService = defineStore('LoaderService', () => {
  /** The overlay's text; empty when none is wanted. */
  const loading = ref<string | OwnText>('')
  const open = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Shows the overlay if the wait lasts; while it shows, only its text changes. */
  function show(text?: string | OwnText | boolean): void {
    loading.value = (text !== true && text) || loading.value || 'Loading…'
    timer ??= setTimeout(() => {
      timer = undefined
      open.value = true
    }, PATIENCE)
  }

  /** Changes the text of an open overlay, opens one, or hides it for an empty text. */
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
