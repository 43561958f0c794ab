import { Refusal, type Answer, type Ask, type Route, type World } from '../types'

export const routes: Route[] = [
  { method: 'POST', path: '/myaccount/subscribe', needs: 'open', answer: subscribe },
  // Plays the push services of Apple and Google: the scripted phone asks here for new messages.
  { method: 'GET', path: '/phone/pushes', needs: 'open', answer: waiting },
]

function waiting({ params }: Ask, world: World): Answer {
  return { pushes: takePushes(world, params.get('to')) }
}

/** Returns the push messages that wait for a device. Each is returned only once. */
export function takePushes(world: World, to: string | null): object[] {
  const taken = world.outbox.pushes.filter((push) => push.to === to)
  world.outbox.pushes = world.outbox.pushes.filter((push) => push.to !== to)
  return taken.map(({ payload }) => payload)
}

/**
 * Saves which notifications a member wants. The reply repeats them, because the app sets its switches by the reply.
 */
function subscribe({ params }: Ask, world: World): Answer {
  const token = params.get('token')
  if (!token) throw new Refusal({ content: 'No device token provided.' })
  if (params.get('action') === 'cancel') {
    world.subscriptions.delete(token)
    return { message: 'Notifications are off.' }
  }
  const preferences = Object.fromEntries([...params].filter(([name]) => /^(notify|option)_/.test(name)))
  const member = world.members.get(Number(params.get('member')))
  world.subscriptions.set(token, {
    token,
    source: params.get('source') ?? '',
    member: member?.id ?? null,
    preferences,
  })
  return {
    preferences: {
      active: 'Y',
      sources: named('notify_', preferences),
      options: named('option_', preferences),
    },
  }
}

function named(prefix: string, preferences: Record<string, string>) {
  return Object.entries(preferences)
    .filter(([name]) => name.startsWith(prefix))
    .map(([name, active]) => ({ name: name.slice(prefix.length), active }))
}
