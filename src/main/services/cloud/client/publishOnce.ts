import { isUnanswered } from '@/core/cloudRules/isUnanswered'
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import type { Page } from '@contract/index'
import { CloudRequestError, errorCodeOf, hasTimedOut } from '../http/cloudRequestError'

/** What the second of two equal requests is answered, when the first has done its work. */
const OVERTAKEN: CloudErrorCode[] = ['VERSION_CONFLICT', 'NAME_TAKEN']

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
    const code = errorCodeOf(error)
    if (!isUnanswered(code) && !OVERTAKEN.includes(code)) throw error
    const published = await findPublished().catch(() => {
      throw new CloudRequestError('MAYBE_PUBLISHED')
    })
    if (published) return published
    throw hasTimedOut(error) ? new CloudRequestError('MAYBE_PUBLISHED') : error
  }
}

/** What was published may stand on any page. Ends also when the service repeats its cursors. */
export async function allPages<Item>(
  read: (cursor: string | undefined) => Promise<Page<Item>>,
): Promise<Item[]> {
  const items: Item[] = []
  const followed = new Set<string>()
  for (let cursor: string | undefined; ;) {
    const page = await read(cursor)
    items.push(...page.items)
    if (page.nextCursor === null || followed.has(page.nextCursor)) return items
    followed.add((cursor = page.nextCursor))
  }
}
