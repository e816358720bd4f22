/*
 * Builds sample task and shared packages, image data and file listings for tests that store or
 * check packages. The revision given to a sample goes into both the fixture and the order, so the
 * two agree.
 */
import { readdirSync } from 'node:fs'
import { relative, join } from 'node:path'
import { sha256Of } from '@main/services/files/digest'
import { sharedTemplate } from '../demo/fixtures/distributionFixtures'
import { MOCK_IDS, UPDATED_AT } from '../demo/fixtures/fixedValues'
import { task } from '../demo/fixtures/taskFixtures'
import { FIXTURE_LOGINS, sessionFor } from '../demo/fixtures/teamFixtures'
import { sharedPackage, taskPackage } from '../demo/printing/mockPackages'

const order = (revision: number) => ({
  session: sessionFor(FIXTURE_LOGINS.printer),
  revision,
  appVersion: '1.0.0',
})

export const sampleTask = (revision = 1) =>
  taskPackage(task(MOCK_IDS.taskNew, '任务', revision, 'active', 0), order(revision))

export const sampleShared = (revision = 1) =>
  sharedPackage(
    sharedTemplate(MOCK_IDS.distributionNew, '共享', revision, 'active'),
    order(revision),
  )

/**
 * The size counts UTF-8 bytes, not characters: '任务' gives 6. Text and its bytes therefore yield
 * the same digest and size.
 */
export function promiseOf(content: string | Uint8Array) {
  return { sha256: sha256Of(content), size: Buffer.byteLength(content) }
}

const imageBytes = Buffer.from('an image')
export const IMAGE = { sha256: sha256Of(imageBytes), content: imageBytes }
export const IMAGE_ENTRY = {
  ...promiseOf(imageBytes),
  contentType: 'image/png' as const,
  url: 'https://files.invalid/image',
  urlExpiresAt: UPDATED_AT,
}

/**
 * Sorted so that a comparison doesn't depend on the order in which the disk lists entries. Folders
 * are left out, so an empty one doesn't show.
 */
export function filesBelow(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)))
    .toSorted()
}
