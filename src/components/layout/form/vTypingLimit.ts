import type { Directive } from 'vue'

/**
 * Typing stops at this number of characters. A longer text that is pasted or filled in stays whole, so that the field can
 * say what is wrong with it.
 */
export const vTypingLimit: Directive<HTMLInputElement, number | undefined> = {
  mounted(input, { value: max }) {
    limit(input, max)
    input.addEventListener('paste', () => input.removeAttribute('maxlength'))
    input.addEventListener('input', () => limit(input, max))
  },
  updated: (input, { value: max }) => limit(input, max),
}

function limit(input: HTMLInputElement, max?: number): void {
  if (max !== undefined && input.value.length === max) input.maxLength = max
  else input.removeAttribute('maxlength')
}
