import { shallowRef, watch } from 'vue'
import { persistent } from './storage'

/** The refused token is the empty text where none was there to send. */
const refusedToken = shallowRef<string>()
const renewals = shallowRef(0)

/** Who is signed in on this phone, from whichever window. */
export const signedIn = () => ({
  userId: persistent.read('userId'),
  username: persistent.read('username'),
  name: persistent.read('name'),
})

/** Whether the server still knows the user. */
export const session = {
  notice: '身份认证信息已失效，请重新登录。',
  isOver: () => refusedToken.value !== undefined,
  /** A late reply to an earlier session says nothing about this one. */
  ended(token = persistent.read('token')) {
    if (token === persistent.read('token')) refusedToken.value = token
  },
  /** The user has seen it; the next refusal says it again. */
  setAside: () => void (refusedToken.value = undefined),
  uses(token: string) {
    if (token !== refusedToken.value) refusedToken.value = undefined
  },
  /** The same user has signed in again, over the screen. */
  renewed: () => void renewals.value++,
}

/** For what a screen could not read while the session was over. */
export const onSessionRenewed = (readAgain: () => unknown) => void watch(renewals, readAgain)
