import { Refusal, type Answer, type Ask, type Route, type World } from '../types'
import { isEmail } from '../world/accounts'
import { once } from '../world/once'

export const routes: Route[] = [
  { method: 'POST', path: '/scripts/contactus.cgi', needs: 'open', answer: keep },
]

/** Keeps a message from the contact form, for tests to read with GET /outbox. Nothing is sent. */
function keep({ params, member }: Ask, world: World): Answer {
  const { a: _, ...message } = Object.fromEntries(params)
  if (message.email && !isEmail(message.email)) throw new Refusal('Invalid email address provided.')
  return once(world, `contact|${member?.id}`, params.get('transaction'), () => {
    world.outbox.contact.push(message)
    return { message: 'Thank you. We answer within one business day.' }
  })
}
