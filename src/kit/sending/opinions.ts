import { computed } from 'vue'
import { useHistory } from '@/kit/sending/task'

/** What was said before a step, for `EarlierOpinions`, if it can be had; the filing itself says nothing. */
export function useOpinions(processInstanceId: Parameters<typeof useHistory>[0]) {
  const steps = useHistory(processInstanceId)
  return computed(() => steps.value.slice(0, -1).filter(({ active }) => !active))
}
