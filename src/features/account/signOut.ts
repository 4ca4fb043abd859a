import { persistent } from '@/outside/storage'
import { startOver } from '@/shell/navigation'

/** Ends the session; whoever signs in next overwrites the login keys. */
export function signOut() {
  persistent.remove('token')
  void startOver('enter')
}
