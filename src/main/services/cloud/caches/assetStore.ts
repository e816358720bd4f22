import { mkdir, readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { SHA256_HEX } from '@/core/cloudPackages/packProject'
import { assertInAccountFolder } from '../storage/accountFolder'
import { matchesContent, type ContentPromise, type PackageAsset } from './packageContent'
import { isUnreadable } from './packageFolder'

/** An account's images, each once under its digest, for its tasks and shared templates alike. */
export function assetPath(userRoot: string, sha256: string): string {
  if (!SHA256_HEX.test(sha256)) throw new Error('图片资源哈希无效')
  return join(userRoot, 'assets', sha256)
}

export async function storeAssets(
  userRoot: string,
  assets: readonly PackageAsset[],
): Promise<void> {
  if (assets.length > 0) await assertInAccountFolder(userRoot, join(userRoot, 'assets'))
  for (const { sha256, content } of assets) {
    const path = assetPath(userRoot, sha256)
    await mkdir(dirname(path), { recursive: true })
    await writeFileAtomically(path, content)
  }
}

/** Null unless the store holds exactly the promised bytes. Fails while they cannot be read. */
export async function readValidAsset(
  userRoot: string,
  promise: ContentPromise,
): Promise<PackageAsset | null> {
  try {
    const content = await readFile(assetPath(userRoot, promise.sha256))
    return matchesContent(promise, content) ? { sha256: promise.sha256, content } : null
  } catch (error) {
    if (isUnreadable(error)) throw error
    return null
  }
}
