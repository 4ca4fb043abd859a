import { shallowRef, watch } from 'vue'
import { persistent } from './storage'

/** The token that the server rejected; an empty string if the request was sent without one. */
const refusedToken = shallowRef<string>()
const renewals = shallowRef(0)

/** The user who is signed in on this phone, possibly in another window. */
export const signedInUser = () => ({
  userId: persistent.read('userId'),
  username: persistent.read('username'),
  name: persistent.read('name'),
})

/** Tracks whether the server has rejected the user's token. */
export const session = {
  notice: '身份认证信息已失效，请重新登录。',
  isOver: () => refusedToken.value !== undefined,
  /** Ignores a late 401 response to a request that was sent with an earlier token. */
  end(token = persistent.read('token')) {
    if (token === persistent.read('token')) refusedToken.value = token
  },
  /** Closes the sign-in dialog until the next 401 response. */
  setAside: () => void (refusedToken.value = undefined),
  uses(token: string) {
    if (token !== refusedToken.value) refusedToken.value = undefined
  },
  /** Runs the `onSessionRenewed` callbacks after the user has signed in again over the current screen. */
  notifyRenewed: () => void renewals.value++,
}

/** Registers a callback that repeats the requests that failed because the session was over. */
export const onSessionRenewed = (readAgain: () => unknown) => void watch(renewals, readAgain)
