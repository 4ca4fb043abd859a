import { shallowRef, watch } from 'vue'
import { persistent } from './storage'

const refusedToken = shallowRef('')
const renewals = shallowRef(0)

/** Whether the server still knows the user. */
export const session = {
  notice: '身份认证信息已失效，请重新登录。',
  isOver: () => Boolean(refusedToken.value),
  /** A late reply to an earlier session says nothing about this one. */
  ended(token: string) {
    if (token === persistent.read('token')) refusedToken.value = token
  },
  /** The user has seen it; the next refusal says it again. */
  setAside: () => void (refusedToken.value = ''),
  uses(token: string) {
    if (token !== refusedToken.value) refusedToken.value = ''
  },
  /** The same user has signed in again, over the screen. */
  renewed: () => void renewals.value++,
}

/** For what a screen could not read while the session was over. */
export const onSessionRenewed = (readAgain: () => unknown) => void watch(renewals, readAgain)
