import { routes } from '@/shell/navigation'

export const dispatch = routes({})
