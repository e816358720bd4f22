import { extname } from 'node:path'
import { REVISION_FILES } from '../cloud/caches/packageContent'
import { scene } from '@/config/scene'
import type { AutosaveService } from '../autosave/autosaveService'
import type { FileRequests } from './fileRequests'
import { assertPath, assertText, hasExtension } from './paths'

/** Working copies in the cloud's cache are named alike in every product. */
const EXTENSIONS = [scene.fileTypes.project.extension, extname(REVISION_FILES.workingCopy).slice(1)]

/** The order of the checks is part of the answer: the first refusal gives the code. */
export function registerProjectHandlers({
  registry,
  files,
  guards,
  autosave,
  forMain,
}: FileRequests & { autosave: AutosaveService }): void {
  /** A page that was taken over must not put its text where a script or a setting stands. */
  async function assertProjectTarget(path: string): Promise<void> {
    // A project that somebody renamed stays one.
    if (!EXTENSIONS.some((each) => hasExtension(path, each))) await files.read(path)
  }

  const forSave: typeof forMain = (steps) => forMain((...args) => files.noteSave(steps(...args)))

  registry.handle(
    'file:read',
    forMain(async (path, withDigest, passive, inShort) => {
      assertPath(path)
      await guards.assertReadAllowed(path, 'file:read')
      const file = await files.read(path)
      await guards.assertContentAllowed(file.project, 'file:read')
      // A look at the disk to compare it does not open anything.
      if (withDigest !== true || passive !== true) guards.noteOpenedContent(file.project)
      const { sha256, short } = file
      const sent = await guards.textAsSent(file.project)
      if (withDigest !== true) return sent ?? file.content
      if (sent === null) files.noteRecords(file)
      if (inShort !== true) return { content: sent ?? file.content, sha256 }
      return sent === null ? short : { content: sent, sha256, lists: '[]' }
    }),
  )

  registry.handle(
    'file:digest',
    forMain(async (path) => {
      assertPath(path)
      await guards.assertReadAllowed(path, 'file:digest')
      return files.digest(path)
    }),
  )

  registry.handle(
    'file:exists',
    forMain(async (path) => {
      assertPath(path)
      return files.exists(path)
    }),
  )

  registry.handle(
    'file:write',
    forSave(async (path, text, withDigest, differentFrom) => {
      assertPath(path)
      const document = files.documentToWrite(text)
      await guards.assertWriteAllowed(path, document)
      await assertProjectTarget(path)
      if (withDigest === true && differentFrom !== undefined) {
        assertPath(differentFrom)
        await guards.assertReadAllowed(differentFrom, 'file:write')
        await files.assertDifferentSaveTarget(path, differentFrom)
      }
      const written = await files.write(path, document)
      if (withDigest !== true) return undefined
      files.noteRecords(written)
      return { sha256: written.sha256 }
    }),
  )

  registry.handle(
    'file:writeIfDigest',
    forSave(async (path, text, expected) => {
      assertPath(path)
      const document = files.documentToWrite(text)
      if (expected !== null) assertText(expected)
      await guards.assertWriteAllowed(path, document)
      await assertProjectTarget(path)
      const written = await files.writeIfDigest(path, document, expected)
      if (typeof written === 'string') return { written: false, reason: written }
      files.noteRecords(written)
      // A page may end after each of its requests, and its backup would pass for newer work.
      await autosave.clear(path)
      return { written: true, sha256: written.sha256 }
    }),
  )

  registry.handle(
    'file:writeIfUnchanged',
    forMain(async (path, text, expected) => {
      assertPath(path)
      const document = files.documentToWrite(text)
      assertText(expected)
      await guards.assertWriteAllowed(path, document)
      return files.writeIfUnchanged(path, document, expected)
    }),
  )

  registry.handle(
    'file:writeSharedLink',
    forMain((path, link) => files.writeSharedLink(path, link, guards.assertSharedLinkPathAllowed)),
  )
}
