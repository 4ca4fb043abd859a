/*
 * Starts the app: app-wide setup runs first, then the root component is mounted. The polyfills are
 * imported first, because imported modules run in order.
 */
import './outside/oldWebViews'
import 'vant/lib/index.css'
import './styles/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { makeAccessible } from './kit/accessibility'
import { watchUnfinished } from './kit/deciding/watchUnfinished'
import { toast, watchMessages } from './kit/showing/messages'
import { table } from './routes'
import { watchHomes } from './shell/homes'
import { reportBy } from './shell/http'
import { watchKeptScreens } from './shell/keptScreens'
import { installRoutes, router } from './shell/navigation'

installRoutes(table)
watchHomes()
watchUnfinished()
watchMessages(router)
reportBy(toast.inBackground)
watchKeptScreens()
makeAccessible()
// `use(router)` starts the first navigation, so `installRoutes` has to run before it.
createApp(App).use(createPinia()).use(router).mount('#app')
