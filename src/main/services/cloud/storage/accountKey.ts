import { sha256Of } from '@main/services/files/digest'

/** Names an account on this computer, the same under every backend. */
export function accountKeyFor(teamId: string, userId: string): string {
  return sha256Of(`velmora-account/v1:${teamId}:${userId}`).slice(0, 16)
}
