import { useScreen } from '@/kit/screen/screen'
import { temporary } from '@/outside/storage'

/** For what is opened by its address alone: goes back to whoever did, who finds that a record has changed. */
export function useUpdated() {
  const { goBack } = useScreen()
  return () => {
    temporary.write('isUpdate', 'true')
    return goBack()
  }
}
