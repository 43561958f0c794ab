import './theme/main.css'
import { IonicVue } from '@ionic/vue'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { createAppRouter } from './app/router'
import { watchHistory } from './app/transitions'

const router = createAppRouter()
watchHistory(router)

createApp(App)
  .use(createPinia())
  .use(IonicVue, { hardwareBackButton: true, swipeBackEnabled: false })
  .use(router)
  .mount('#app')
