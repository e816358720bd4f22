import { realPathOf, within } from '../guards/pathForms'

/**
 * Whether a path ends in the account's own folder. A link that was put in its way may lead anywhere:
 * nothing there is ours to read, to write or to remove.
 */
export async function isInAccountFolder(userFolder: string, path: string): Promise<boolean> {
  const [ownFolder, place] = await Promise.all([userFolder, path].map(realPathOf))
  return Boolean(ownFolder && place && within(ownFolder, place, { inclusive: true }))
}

export async function assertInAccountFolder(userFolder: string, path: string): Promise<void> {
  if (!(await isInAccountFolder(userFolder, path))) throw new Error('云端缓存目录不在账号目录内')
}
