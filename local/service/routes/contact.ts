import type { Answer, Ask, Route, World } from '../types'
import { once } from '../world/once'

export const routes: Route[] = [
  { method: 'POST', path: '/scripts/contactus.cgi', needs: 'open', answer: keep },
]

/** Kept for GET /outbox of the controls; nothing is ever sent on. */
function keep({ params, member }: Ask, world: World): Answer {
  const { a: _, ...message } = Object.fromEntries(params)
  return once(world, `contact|${member?.id}`, params.get('transaction'), () => {
    world.outbox.contact.push(message)
    return { message: 'Thank you. We answer within one business day.' }
  })
}
