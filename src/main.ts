import '@/theme/main.css'
import { IonicVue } from '@ionic/vue'
import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { listenToBackButton } from '@/app/back'
import { listenToKeyboard } from '@/app/keyboard'
import { answerMissingScreens } from '@/startup/answerMissingScreens'
import { load } from '@/startup/screens'
import { createAppRouter } from '@/app/router'
import { startUp } from '@/startup'
import { reportReady } from '@/startup/followPhone'
import { watchHistory } from '@/app/transitions'
import { whenever } from '@/app/whenever'
import { openBridge } from '@/bridge'
import { carryNotices } from '@/components/flash/FlashService'
import { preparePopups } from '@/components/layout/popup'
import { useToastService } from '@/components/notify/ToastService'

function open() {
  const pinia = createPinia()
  setActivePinia(pinia)
  const router = createAppRouter(load)
  startUp()
  useToastService()

  watchHistory(router)
  carryNotices(router)
  answerMissingScreens(router)
  listenToBackButton()
  listenToKeyboard()

  const app = createApp(App)
  // What a component lets fall is recorded like every other uncaught error.
  app.config.errorHandler = (error) => reportError(error)
  app
    .use(pinia)
    .use(IonicVue, { hardwareBackButton: true, swipeBackEnabled: false })
    .use(router)
    .mount('#app')
  void router.isReady().then(() => setTimeout(reportReady))

  // Fetched while there is a connection: a popup tells when there is none.
  setTimeout(() => whenever(preparePopups), 3000)
}

// Not awaited at the top: the phone's code, fetched meanwhile, may share a file with this one.
void openBridge().then(open)
