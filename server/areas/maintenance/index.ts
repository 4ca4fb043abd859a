import type { Area } from '../../core/platform.ts'
import { reminders } from './reminders.ts'

export const maintenance: Area = { serve: reminders }
