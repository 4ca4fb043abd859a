import { createPinia } from 'pinia'
import 'vant/lib/index.css'
import { createApp } from 'vue'
import App from './App.vue'
import { table } from './routes'
import { fetchMenuAtHomes } from './shell/menuFetch'
import { installRoutes, router } from './shell/navigation'
import './styles/theme.css'

installRoutes(table)
fetchMenuAtHomes()
createApp(App).use(createPinia()).use(router).mount('#app')
