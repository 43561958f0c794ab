import '@/theme/main.css'
import { IonicVue } from '@ionic/vue'
import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { listenToBackButton } from '@/app/back'
import { listenToKeyboard } from '@/app/keyboard'
import { loadWhenOnline } from '@/app/loadWhenOnline'
import { handleMissingScreens } from '@/startup/handleMissingScreens'
import { leadMembersHome } from '@/startup/leadMembersHome'
import { load } from '@/startup/screens'
import { createAppRouter } from '@/app/router'
import { startUp } from '@/startup'
import { reportReady } from '@/startup/startPhoneServices'
import { reducesMotion, watchHistory } from '@/app/transitions'
import { openBridge } from '@/bridge'
import { carryNotices } from '@/components/flash/FlashService'
import { preparePopups } from '@/components/layout/popup'
import { guardTeams } from '@/components/login/guardTeams'
import { useToastService } from '@/components/notify/ToastService'

function open() {
  const pinia = createPinia()
  setActivePinia(pinia)
  const router = createAppRouter(load)
  leadMembersHome(router)
  startUp()
  useToastService()

  watchHistory(router)
  carryNotices(router)
  handleMissingScreens(router)
  guardTeams(router)
  listenToBackButton()
  listenToKeyboard()

  const app = createApp(App)
  // Report errors in components like all other uncaught errors.
  app.config.errorHandler = (error) => reportError(error)
  app
    .use(pinia)
    .use(IonicVue, { animated: !reducesMotion(), hardwareBackButton: true, swipeBackEnabled: false })
    .use(router)
    .mount('#app')
  void router.isReady().then(() => setTimeout(reportReady))

  // Load popups while there is a connection: one is needed to say that there is none.
  setTimeout(() => loadWhenOnline(preparePopups), 3000)
}

// Don't use a top-level `await`: the phone's code that is being loaded may share a file with this one, and would wait
// for it.
void openBridge().then(open)
