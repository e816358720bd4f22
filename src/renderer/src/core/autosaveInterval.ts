import { appConfig } from '@/config/appConfig'
import { clamp } from './clamp'

/** Of whatever the settings hold. */
export function autosaveIntervalOf(stored: unknown): number {
  if (!Number.isFinite(stored)) return appConfig.autosaveIntervalMs
  return clamp(Number(stored), appConfig.autosaveMinIntervalMs, appConfig.autosaveMaxIntervalMs)
}
