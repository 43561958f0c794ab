import { expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { useGameService } from '@/components/game/GameService'
import { startGameServer } from '../../../tests/gameServer'
import { openPage } from '../../../tests/openScreen'
import QuestionWindow from './forgot.vue'
import { RegistrationCtrl } from './RegistrationCtrl'
import { useRegistrationFormService } from './RegistrationFormService'
import SignUpMenu from './SignUpMenu.vue'
import StepBar from './StepBar.vue'

vi.mock('@/components/layout/popup')
vi.mock('@/components/layout/AppWindow.vue', () => import('../../../tests/PlainWindow'))

const answer = { passhintquestion: "What is your pet's name?", passhintanswer: 'Rex' }

it.each([
  ['picking', 'Set Lineup', '/reg/newteam'],
  ['live', 'Set Team Name', '/reg/newteam/form'],
])('the menu opens only steps that are possible now (scene "%s")', async (scene, name, address) => {
  startGameServer(scene)
  await useGameService().load()
  const { getDetails, acceptAccount } = useRegistrationFormService()
  const content = () => [h(StepBar, { current: 'team' }), h(SignUpMenu)]
  const page = await openPage('/reg/account', content, {}, RegistrationCtrl)
  const path = () => page.router.currentRoute.value.path
  const steps = () => page.rows('.step-bar li, .menu-entry').slice(0, 6)
  expect(steps()).toEqual(['1 Account', '2 Team', '3 Save', '1 Create Account', `2 ${name}`, '3 Sign Up'])
  await page.tap(`2 ${name}`)
  expect(path()).toBe('/reg/account')

  const account = { fullname: 'Mary Smith', email: 'mary@example.com', password: 'secret12', state: 'TX' }
  Object.assign(getDetails(), account, answer)
  acceptAccount()
  await nextTick()
  expect([page.labels('.step-bar'), page.labels('.menu-entry')]).toEqual([['Done'], ['Done']])
  await page.tap('3 Sign Up')
  expect(path()).toBe('/reg/account')
  await page.tap(`2 ${name}`)
  await vi.waitFor(() => expect(path()).toBe(address))
})

it('the security question keeps an answer only if it was sent, and the choice about mail always', async () => {
  startGameServer('picking')
  await useGameService().load()
  const form = useRegistrationFormService().getDetails()
  const open = ref(true)
  const show = (now: boolean) => {
    open.value = now
    return nextTick()
  }
  const content = () => h(QuestionWindow, { open: open.value, onNext: () => void (open.value = false) })
  const { root } = await openPage('/auth/reg', content, {}, RegistrationCtrl)
  const mail = () => root.querySelector<HTMLInputElement>('input[type=checkbox]')!
  expect(mail().checked).toBe(true)
  mail().checked = false
  mail().dispatchEvent(new Event('change'))
  Object.assign(form, answer)
  await show(false)
  expect(form.passhintanswer).toBeUndefined()

  await show(true)
  expect([mail().checked, form.optin]).toEqual([false, false])
  Object.assign(form, answer)
  await nextTick()
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() => expect(root.querySelector('form')).toBeNull())
  expect(form.passhintanswer).toBe('Rex')
})
