import { useScreen } from '@/kit/screen/screen'
import { temporary } from '@/outside/storage'

/** For screens opened by URL: goes back, and sets `isUpdate` to tell the opener that a record has changed. */
export function useUpdated() {
  const { goBack } = useScreen()
  return () => {
    temporary.write('isUpdate', 'true')
    return goBack()
  }
}
