import type { InjectionKey, Ref } from 'vue'

/** What a form offers to its fields. */
export interface Form {
  id: string
  /** The member has tried to submit the form: its fields now show whether they are right. */
  submitted: Readonly<Ref<boolean>>
  /** How often the form has been sent and answered. */
  tries: Readonly<Ref<number>>
  /** Adds a field's check to the form. The returned function removes it. */
  add(problem: () => string): () => void
}

export const formKey: InjectionKey<Form> = Symbol('form')
