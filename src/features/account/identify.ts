import type { Reply } from '@/outside/backend'
import { session } from '@/outside/session'
import { persistent } from '@/outside/storage'
import { type CurrentUser, fetchCurrentUser } from './api'
import { keepUser } from './user'

/** Takes a new token and reads whose it is. Without an answer, or for nobody `welcome`, all stays as it was. */
export async function identify(
  token: string,
  welcome: (user: CurrentUser) => boolean = () => true,
): Promise<Reply<CurrentUser>> {
  const former = persistent.read('token')
  persistent.write('token', token)
  // Some servers issue the same one again, which counted as refused since a wrong password.
  session.setAside()
  const user = await fetchCurrentUser()
  if (user.ok && welcome(user.body)) return user
  // The other keys are still those of whoever was here before.
  if (former) persistent.write('token', former)
  else persistent.remove('token')
  return user
}

/** An administrator may have moved or renamed the user since: forms file for the unit that stands on the phone. */
export async function readUserAnew() {
  const token = persistent.read('token')
  // The pel home also opens with a login of its own.
  if (!token) return
  const user = await fetchCurrentUser()
  if (!user.ok || token !== persistent.read('token')) return
  // Another kind of home is entered with the next login only.
  const [menutype, leaseduser] = [persistent.read('menuType'), persistent.read('leaseduser')]
  keepUser({ ...user.body, setting: { menutype, leaseduser } })
}
