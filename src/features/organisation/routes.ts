import { routes } from '@/shell/navigation'

export const organisation = routes({})
