import { readFile } from 'node:fs/promises'
import { knownRecords, type KnownRecords } from '@/core/document/knownRecords'
import type { FileResult } from '@bridge/records'
import type { ShellDialogs } from '@shell/desktopShell'
import { writeAtomically } from './atomicWrite'
import { digest } from './digest'
import { createFileDialogs } from './fileDialogs'
import { FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { assertDifferentSaveTarget, exists } from './paths'
import { read, write, writeIfDigest, writeIfUnchanged, type StoredProject } from './projectFiles'
import { documentToWrite, prepareTemplate } from './projectText'
import { writeSharedLink, type AssertLocal } from './sharedLinkFile'
import { readBinary, writeSpreadsheet } from './tableFiles'

interface FileDependencies {
  log: FailureLog
  dialogs: ShellDialogs
}

export type FileService = ReturnType<typeof createFileService>

/**
 * The only road to the user's files. A file is always one whole version, and a project reaches
 * the disk only when it is fit to be opened again. What fails throws a `FileServiceError`.
 */
export function createFileService({ log, dialogs }: FileDependencies) {
  let known: KnownRecords | null = null
  let lastSave: Promise<unknown> = Promise.resolve()

  return {
    ...createFileDialogs(log, dialogs),

    /** Told of every project whose digest a page gets: what it sends may name these print records. */
    noteRecords: ({ sha256, project }: StoredProject) =>
      void (known = knownRecords(sha256, project)),
    documentToWrite: (text: unknown) => documentToWrite(text, known),

    read: (path: string) => read(log, path),
    write: (path: string, document: unknown, mode?: number) => write(log, path, document, mode),
    writeIfDigest: (path: string, document: unknown, expected: string | null) =>
      writeIfDigest(log, path, document, expected),
    writeIfUnchanged: (path: string, document: unknown, expected: string) =>
      writeIfUnchanged(log, path, document, expected),
    writeSharedLink: (path: unknown, link: unknown, assertLocal: AssertLocal) =>
      writeSharedLink(log, path, link, assertLocal),

    digest: (path: string) => digest(log, path),
    exists: (path: string) => exists(log, path),
    assertDifferentSaveTarget: (path: string, source: string) =>
      assertDifferentSaveTarget(log, path, source),

    /** The text as it stands in the file, once it is known to be a template. */
    async readTemplate(path: string): Promise<string> {
      const text = await mapFailure(log, 'FILE_IO_ERROR', () => readFile(path, 'utf8'))
      await prepareTemplate(log, text)
      return text
    },
    async writeTemplate(path: string, text: string): Promise<void> {
      await writeAtomically(log, path, await prepareTemplate(log, text))
    },

    readBinary: (path: string) => readBinary(log, path),
    writeSpreadsheet: (path: string, contentBase64: string) =>
      writeSpreadsheet(log, path, contentBase64),

    /** For the end of the session, which waits for it: its page may be gone by then. */
    noteSave<T>(save: Promise<T>): Promise<T> {
      lastSave = save.catch(() => {})
      return save
    },
    lastSaveDone: () => lastSave,

    /** A request about a file never throws at the page: what went wrong is part of the answer. */
    async toFileResult<T>(operation: () => T | Promise<T>): Promise<FileResult<T>> {
      try {
        return { ok: true, data: await operation() }
      } catch (error) {
        if (error instanceof FileServiceError) return { ok: false, error: { code: error.code } }
        log.error('文件通道失败', error)
        return { ok: false, error: { code: 'FILE_IO_ERROR' } }
      }
    },
  }
}
