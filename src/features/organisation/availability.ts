import { defineStatuses } from '@/kit/status'

/** Whether a car or a driver can be had, by the server's word for it. */
export const availability = defineStatuses({
  空闲中: 'done',
  空闲: 'done',
  出车中: 'going',
  已经选择: 'past',
})
