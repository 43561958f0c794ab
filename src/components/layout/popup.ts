import { alertController } from '@ionic/core/components'
import { listen, type AppEvents } from '@/app/events'
import { OwnText } from '@/components/markup/ownText'
import './popup.css'

interface Question<Answer extends string> {
  title?: string
  /** Shown as it stands, line breaks included; only what the app itself has composed is markup. */
  text: string | OwnText
  /** Answers and the wording of their buttons, in their order. */
  choices: Record<Answer, string>
  /** The answer that loses something. */
  destructive?: Answer
  /** Something went wrong: the title carries an alert sign. */
  alarm?: boolean
  /** Settles what is asked: the popup closes by itself, without an answer. */
  until?: keyof AppEvents
}

/** Fetched ahead, a popup can say that there is no connection also in a browser. */
export async function preparePopups(): Promise<void> {
  const { defineCustomElement } = await import('@ionic/core/components/ion-alert.js')
  defineCustomElement()
}

let last: Promise<unknown> = Promise.resolve()

/**
 * Asks on top of everything, one question after the other. Closed in another way it gives no answer, or
 * "cancel" where that is one.
 */
export function ask<Answer extends string>(question: Question<Answer>): Promise<Answer | undefined> {
  const answer = last.then(() => present(question))
  last = answer.catch(() => {})
  return answer
}

async function present<Answer extends string>(question: Question<Answer>): Promise<Answer | undefined> {
  const { title, text, choices, destructive, alarm, until } = question
  let chosen: Answer | undefined
  await preparePopups()
  const popup = await alertController.create({
    header: title,
    message: String(text),
    cssClass: alarm ? 'popup popup-alarm' : 'popup',
    buttons: (Object.keys(choices) as Answer[]).map((answer) => ({
      text: choices[answer],
      role: answer === destructive ? 'destructive' : answer,
      handler: () => void (chosen = answer),
    })),
  })
  if (text instanceof OwnText) popup.querySelector('.alert-message')!.innerHTML = text.markup
  await popup.present()
  const stop = until && listen(until, () => void popup.dismiss())
  await popup.onDidDismiss()
  stop?.()
  return chosen
}

/** Says what went wrong, with one OK button. */
export async function tell(title: string, text: string, until?: keyof AppEvents): Promise<void> {
  await ask({ title, text, choices: { ok: 'OK' }, alarm: true, until })
}
