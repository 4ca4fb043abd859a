import type { Reply } from '@/outside/backend'
import { session } from '@/outside/session'
import { persistent } from '@/outside/storage'
import { type CurrentUser, fetchCurrentUser } from './api'
import { keepUser } from './user'

/** Stores a token and loads its user. Restores the former token if this fails or `welcome` returns false. */
export async function identify(
  token: string,
  welcome: (user: CurrentUser) => boolean = () => true,
): Promise<Reply<CurrentUser>> {
  const former = persistent.read('token')
  persistent.write('token', token)
  // The 401 response to a wrong password marks the stored token as rejected. Clears this mark, because some
  // servers then issue the same token again.
  session.setAside()
  const user = await fetchCurrentUser()
  if (user.ok && welcome(user.body)) return user
  // Restores the token of the former user, to whom the other login keys still belong.
  if (former) persistent.write('token', former)
  else persistent.remove('token')
  return user
}

/** Reloads the user's data, such as the unit that forms send. An administrator may have changed them. */
export async function readUserAnew() {
  const token = persistent.read('token')
  // Users who signed in only to the pel service have no token of the main backend.
  if (!token) return
  const user = await fetchCurrentUser()
  if (!user.ok || token !== persistent.read('token')) return
  // Keeps the settings that select the home. Changes of them take effect at the next login.
  const [menutype, leaseduser] = [persistent.read('menuType'), persistent.read('leaseduser')]
  keepUser({ ...user.body, setting: { menutype, leaseduser } })
}
