import type { InjectionKey, Ref } from 'vue'

/** What a form knows of its fields, and they of it. */
export interface Form {
  id: string
  /** Somebody tried to send it: from now on its fields are marked. */
  submitted: Readonly<Ref<boolean>>
  /** Takes part in the form's check until the returned function is called. */
  add(problem: () => string): () => void
}

export const formKey: InjectionKey<Form> = Symbol('form')

/** Between what a member types and what the form keeps. */
export interface InputRule {
  parse(text: string): string
  /** Shows a value that the form was filled with; what is being typed stays as typed. */
  format(value: string): string
  /** What is being typed takes this shape at once, such as digits in groups. */
  shape?(text: string): string
  problem?(text: string): string
}
