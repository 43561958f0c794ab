/*
 * Runs the start form for visitors without an account and checks where a barred state leads them.
 * A state chosen by hand only brings up the address window, while a zip code in a barred state
 * opens the notice page. After either, a corrected zip code lets the sign-up go on.
 */
import { expect, test, vi } from 'vitest'
import { createApp, defineComponent } from 'vue'
import { useGameService } from '@/components/game/GameService'
import { startGameServer } from '../../../tests/gameServer'
import { useRegistrationFormService } from './RegistrationFormService'
import { useStartForm } from './useStartForm'
import { signUpKey, type SignUp } from './useSignUp'

async function begin() {
  startGameServer('picking')
  await useGameService().load()
  const form = useRegistrationFormService().getDetails()
  const open = vi.fn()
  let screen!: ReturnType<typeof useStartForm>
  // `useStartForm` injects the shared sign-up data, so it is called in the setup of a component
  // that draws nothing.
  const Screen = defineComponent({
    setup() {
      screen = useStartForm()
      return () => null
    },
  })
  createApp(Screen)
    .provide(signUpKey, { form, open, toTeam: vi.fn() } as Partial<SignUp> as SignUp)
    .mount(document.createElement('div'))
  // The security question is left out, so a visitor who isn't barred is stopped there and not sent
  // on to the team step.
  Object.assign(form, { fullname: 'Mary Smith', email: 'mary@example.com', password: 'secret12' })
  return { form, open, asks: screen.asks, next: () => screen.signUp(new AbortController().signal) }
}

test('a visitor who chose a barred state by mistake can correct it', async () => {
  const { form, open, asks, next } = await begin()
  Object.assign(form, { postalcode: '00001', state: 'AZ' })
  await next()
  expect(open).not.toHaveBeenCalled()
  expect(asks.address).toBe(true)

  form.postalcode = '75001'
  await next()
  expect(open).not.toHaveBeenCalled()
  expect(form.state).toBe('TX')
})

test('a zip code in a barred state turns a visitor away until it is corrected', async () => {
  const { form, open, asks, next } = await begin()
  form.postalcode = '85001'
  await next()
  expect(open).toHaveBeenCalledExactlyOnceWith('/auth/reg/restricted')
  form.postalcode = '75001'
  await next()
  // Still the one call from the first attempt: the corrected zip code adds none.
  expect(open).toHaveBeenCalledOnce()
  expect(asks.question).toBe(true)
})
