/*
 * Joins the groups' handlers into one table keyed by channel, and the return type makes the
 * compiler refuse a table in which a channel is missing.
 */
import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { OpenOnDesktop } from '../desktop/sharedDesktop'
import { createAccountHandlers, createSignupHandlers } from './accountHandlers'
import { createDistributionHandlers } from './distributionHandlers'
import type { CloudHandlers } from './handlerTypes'
import { createSentSheetReader } from './sentSheet'
import { createLibraryHandlers, createTaskHandlers } from './taskHandlers'
import { createPermissionHandlers, createTeamHandlers } from './teamHandlers'

/** Every argument is checked before the backend sees it; its answers pass unchanged. */
export function createCloudHandlers(
  backend: CloudApi,
  openOnDesktop: OpenOnDesktop | null,
): CloudHandlers {
  // The sheet reader is made once for this table, not per request, because it keeps the rest of an
  // opened sheet between reads; a new reader each time would have to open the sheet again for the
  // next piece.
  return {
    ...createAccountHandlers(backend),
    ...createSignupHandlers(backend),
    ...createTaskHandlers(backend),
    ...createLibraryHandlers(backend),
    ...createTeamHandlers(backend.team),
    ...createPermissionHandlers(backend.permissions),
    ...createDistributionHandlers(
      backend.distributions,
      openOnDesktop,
      createSentSheetReader(backend),
    ),
  }
}
