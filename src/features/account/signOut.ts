import { persistent } from '@/outside/storage'
import { startOver } from '@/shell/navigation'

/** Removes only the token. The next login overwrites the other login keys. */
export function signOut() {
  persistent.remove('token')
  void startOver('enter')
}
