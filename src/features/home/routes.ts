import { routes } from '@/shell/navigation'

const plain = () => import('./screens/plainHome.vue')

export const home = routes({
  index: { load: plain, keepAlive: true },
  indexQE: { load: plain, keepAlive: true },
})
