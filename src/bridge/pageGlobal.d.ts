import type { Api } from './api'

declare global {
  /** Published by the bridge script before any script of the page runs. */
  const api: Api
}
