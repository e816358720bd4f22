import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'

/** With these the service may have done its work all the same. */
const UNANSWERED: CloudErrorCode[] = ['NETWORK_OFFLINE', 'SERVICE_UNAVAILABLE', 'INTERNAL_ERROR']

/**
 * Whoever publishes again, only because the answer was lost, has everything printed twice. So the
 * service is asked what has become of it before a second try is advised.
 */
export async function publishOnce<Answer>(
  publish: () => Promise<Answer>,
  findPublished: () => Promise<Answer | null>,
): Promise<Answer> {
  try {
    return await publish()
  } catch (error) {
    if (!UNANSWERED.includes(errorCodeOf(error))) throw error
    const published = await findPublished().catch(() => {
      throw new CloudRequestError('MAYBE_PUBLISHED')
    })
    if (!published) throw error
    return published
  }
}
