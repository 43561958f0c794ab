import { Refusal, type Answer, type Ask, type Route, type World } from '../types'

export const routes: Route[] = [
  { method: 'POST', path: '/myaccount/subscribe', needs: 'open', answer: subscribe },
]

/** Answers with the values just sent: the reply overrides the switches in the app. */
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
