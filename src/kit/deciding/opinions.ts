import { computed } from 'vue'
import { useHistory } from './task'

/** Returns the opinions of the completed steps, for `EarlierOpinions`. Skips the filing, the first step. */
export function useOpinions(processInstanceId: Parameters<typeof useHistory>[0]) {
  const steps = useHistory(processInstanceId)
  return computed(() => steps.value.slice(0, -1).filter(({ active }) => !active))
}
