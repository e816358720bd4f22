import { onTestFinished } from 'vitest'
import { appConfig } from '@/config/appConfig'

/** Until the test ends no file holds more rows. */
export function limitRows(maxFileRows: number): void {
  const usual = { ...appConfig }
  Object.assign(appConfig, { maxFileRows })
  onTestFinished(() => void Object.assign(appConfig, usual))
}
