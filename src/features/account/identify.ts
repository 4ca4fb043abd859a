import type { Reply } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { type CurrentUser, fetchCurrentUser } from './api'

/** Takes a new token and reads whose it is. Without an answer, or for nobody `welcome`, all stays as it was. */
export async function identify(
  token: string,
  welcome: (user: CurrentUser) => boolean = () => true,
): Promise<Reply<CurrentUser>> {
  const former = persistent.read('token')
  persistent.write('token', token)
  const user = await fetchCurrentUser()
  if (user.ok && welcome(user.body)) return user
  // The other keys are still those of whoever was here before.
  if (former) persistent.write('token', former)
  else persistent.remove('token')
  return user
}
