import { ok, type CloudResult, type CloudResultCode } from '@bridge/cloud/cloudResult'

const TAKEN: CloudResultCode[] = ['NAME_TAKEN', 'LOGIN_NAME_TAKEN']

/**
 * What has joined the list since it was shown may come of an earlier request whose answer was lost,
 * or of this one: when it arrives twice, the second is refused for what the first has made.
 */
export async function createOnce<Found, Created>(
  findJoined: () => Promise<CloudResult<Found | undefined>>,
  create: () => Promise<CloudResult<Created>>,
): Promise<CloudResult<Found | Created>> {
  const before = await findJoined()
  if (!before.ok) return before
  if (before.value) return ok(before.value)
  const created = await create()
  if (created.ok || !TAKEN.includes(created.code)) return created
  const after = await findJoined()
  return after.ok && after.value ? ok(after.value) : created
}
