import '@/theme/main.css'
import { IonicVue } from '@ionic/vue'
import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { listenToBackButton } from './app/back'
import { createAppRouter } from './app/router'
import { startUp } from './app/startup'
import { watchHistory } from './app/transitions'
import { openBridge } from './bridge'

function open() {
  const pinia = createPinia()
  setActivePinia(pinia)
  startUp()

  const router = createAppRouter()
  watchHistory(router)
  listenToBackButton()

  createApp(App)
    .use(pinia)
    .use(IonicVue, { hardwareBackButton: true, swipeBackEnabled: false })
    .use(router)
    .mount('#app')
}

// Not awaited at the top: the phone's code, fetched meanwhile, may share a file with this one.
void openBridge().then(open)
