import { alertController } from '@ionic/core/components'
import { listen, type AppEvents } from '@/app/events'
import { OwnText } from '@/components/markup/ownText'
import { hideBelow } from './hideBelow'
import { focusPage } from './usePageFocus'
import './popup.css'

interface Question<Answer extends string> {
  title?: string
  /** Plain text with line breaks, or markup that the app itself composed. */
  text: string | OwnText
  /** The possible answers in their order, each with its button's text. */
  choices: Record<Answer, string>
  /** What the answer leads to, if questions with the same words can lead to different places. */
  leadsTo?: string
  /** The answer that deletes or gives up something. */
  destructive?: Answer
  /** The answer that we recommend: its button stands out. */
  preferred?: Answer
  /** Something went wrong: the title gets an alert sign. */
  alarm?: boolean
  /**
   * When one of these events comes, the popup closes by itself, without an answer. Without a list, it closes when the
   * member leaves the screen. A question that isn't about this screen has an empty list.
   */
  until?: readonly (keyof AppEvents)[]
}

/** Loads the popups' code early: a popup must still appear when the connection is lost. */
export async function preparePopups(): Promise<void> {
  const { defineCustomElement } = await import('@ionic/core/components/ion-alert.js')
  defineCustomElement()
}

let last: Promise<unknown> = Promise.resolve()
const open = new Map<string, Promise<unknown>>()

/**
 * Asks the member a question on top of everything else. Questions appear one after the other. A question that is
 * already open isn't asked twice: both callers get its answer. If the member closes the popup without a button, the
 * answer is "cancel" if there is one, otherwise `undefined`.
 */
export function ask<Answer extends string>(question: Question<Answer>): Promise<Answer | undefined> {
  const { title, text, choices, leadsTo } = question
  const key = JSON.stringify([title, String(text), choices, leadsTo])
  const same = open.get(key)
  if (same) return same as Promise<Answer | undefined>
  const answer = present(question, last).finally(() => open.delete(key))
  open.set(key, answer)
  last = answer.catch(() => {})
  return answer
}

async function present<Answer extends string>(
  question: Question<Answer>,
  before: Promise<unknown>,
): Promise<Answer | undefined> {
  const { title, text, choices, destructive, preferred, alarm, until = ['screen:changed'] } = question
  let chosen: Answer | undefined
  let isSettled = false
  let close = () => {}
  // The event may come while the popup is still waiting or opening.
  const stops = until.map((event) => listen(event, () => (isSettled = true) && close()))
  await before
  await preparePopups()
  if (isSettled) return void stops.forEach((stop) => stop())
  const popup = await alertController.create({
    header: title,
    message: String(text),
    cssClass: alarm ? 'popup popup-alarm' : 'popup',
    buttons: (Object.keys(choices) as Answer[]).map((answer) => ({
      text: choices[answer],
      role: answer === destructive ? 'destructive' : answer,
      cssClass: answer === preferred ? 'popup-preferred' : undefined,
      handler: () => void (chosen = answer),
    })),
  })
  if (text instanceof OwnText) popup.querySelector('.alert-message')!.innerHTML = text.markup
  const leaving = popup.onWillDismiss()
  await popup.present()
  void leaving.then(hideBelow(popup))
  close = () => void popup.dismiss()
  if (isSettled) close()
  await popup.onDidDismiss()
  stops.forEach((stop) => stop())
  // Ionic returns the focus to the element that had it. If no element had it, give it to the page.
  focusPage()
  return chosen
}

/** Tells the member what went wrong, with one OK button. It stays open until they have read it. */
export async function tell(title: string, text: string, until: (keyof AppEvents)[] = []): Promise<void> {
  await ask({ title, text, choices: { ok: 'OK' }, alarm: true, until })
}
