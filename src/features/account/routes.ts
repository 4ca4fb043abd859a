/*
 * Pairs the account area's route names with the loaders of their screens. The login component is
 * imported statically and merely wrapped in a promise, while the other loaders call `import()`, so
 * the code of those screens is requested only when a loader runs. Some names share one loader, so
 * changing it affects each of them.
 */
import { routes, withQuery } from '@/shell/navigation'
import login from './screens/enter.vue'

/** The login page is part of the initial bundle, so its component is not loaded lazily. */
const enter = async () => ({ default: login })
const forgetPassword = () => import('./screens/forgetPassword.vue')

const outsidePage = withQuery<{ titleName?: string; url?: string }>(() => import('./screens/outsidePage.vue'))

/**
 * `forgetPassword` and `forgetPassWord` differ by one capital letter and open the same screen.
 */
export const accountRoutes = routes({
  enter: { load: enter, path: '/' },
  enterid: { load: enter, path: '/enterid/:id' },
  target: withQuery<{ token?: string; source?: string }>(() => import('./screens/target.vue')),
  forgetPassword,
  forgetPassWord: forgetPassword,
  mine: () => import('./screens/mine.vue'),
  mineSetting: () => import('./screens/mineSetting.vue'),
  userManage: () => import('./screens/userManage.vue'),
  promise: () => import('./screens/promise.vue'),
  copyright: () => import('./screens/copyright.vue'),
  aboutus: () => import('./screens/aboutus.vue'),
  versionHistory: () => import('./screens/versionHistory.vue'),
  privacy: () => import('./screens/privacy.vue'),
  outsidePage,
  framePage: outsidePage,
  serviceLine: () => import('./screens/serviceLine.vue'),
})
