/*
 * Offers the page's file operations as one flat object, put together from four smaller builders. A
 * method with a path or file name checks it first and answers a bad one with
 * `invalidFileArgument`, so a caller finds that failure in the result and not in a rejection. Some
 * methods share a channel and are told apart by extra positional flags.
 */
import type { ShortContent } from '@/core/document/shortContent'
import type { RequestMain } from '../mainProcess'
import type { FileContent, FileDigest, FileResult } from '../records'
import { invalidFileArgument, isString, validFileString } from './fileArguments'

/**
 * The spreads land in one object, so if two builders used the same name, the later one would
 * silently win.
 */
export function createFileGroup(request: RequestMain) {
  return {
    ...projectFiles(request),
    ...conditionalWrites(request),
    ...spreadsheetFiles(request),
    ...templateFiles(request),
  }
}

function projectFiles(request: RequestMain) {
  return {
    openDialog: () => request('file:openDialog'),
    saveDialog: async (defaultName: string) =>
      validFileString(defaultName) ? request('file:saveDialog', defaultName) : invalidFileArgument,
    // A bad path gives the invalid-argument result, which is an object and therefore truthy, not
    // false.
    exists: async (path: string) =>
      validFileString(path) ? request('file:exists', path) : invalidFileArgument,
    // Three methods ask `file:read`: this one with the path alone, the next with `true` and
    // `passive` added, and the short form with a further `true`. The type arguments have to match
    // the flags sent, as the channel name alone does not settle the result's type.
    read: async (path: string) =>
      validFileString(path)
        ? request<'file:read', FileResult<string>>('file:read', path)
        : invalidFileArgument,
    /** A passive look does not count as the user opening the content. */
    readWithDigest: async (path: string, passive = false) =>
      validFileString(path) && typeof passive === 'boolean'
        ? request<'file:read', FileResult<FileContent>>('file:read', path, true, passive)
        : invalidFileArgument,
    /** Gives what `readShortContent` reads. */
    readInShort: async (path: string, passive: boolean) =>
      validFileString(path) && typeof passive === 'boolean'
        ? request<'file:read', FileResult<ShortContent>>('file:read', path, true, passive, true)
        : invalidFileArgument,
    digest: async (path: string) =>
      validFileString(path) ? request('file:digest', path) : invalidFileArgument,
    write: async (path: string, content: string) =>
      validFileString(path) && isString(content)
        ? request<'file:write', FileResult<void>>('file:write', path, content)
        : invalidFileArgument,
    // The `true` after the content sets this apart from `write` on the same channel.
    // `differentFrom` may be left out and is then sent as undefined, but a string of blanks is
    // refused.
    writeWithDigest: async (path: string, content: string, differentFrom?: string) =>
      validFileString(path) &&
      isString(content) &&
      (differentFrom === undefined || validFileString(differentFrom))
        ? request<'file:write', FileResult<FileDigest>>(
            'file:write',
            path,
            content,
            true,
            differentFrom,
          )
        : invalidFileArgument,
    writeSharedLink: async (path: string, link: unknown) =>
      validFileString(path) ? request('file:writeSharedLink', path, link) : invalidFileArgument,
  }
}

/**
 * Both methods send the caller's expectation along with the content. Null is accepted as an
 * expectation by `writeIfDigest` alone; `writeIfUnchanged` answers it as a bad argument.
 */
function conditionalWrites(request: RequestMain) {
  return {
    /** Null expects that there is no file yet. */
    writeIfDigest: async (path: string, content: string, expected: string | null) =>
      validFileString(path) && isString(content) && (expected === null || isString(expected))
        ? request('file:writeIfDigest', path, content, expected)
        : invalidFileArgument,
    writeIfUnchanged: async (path: string, content: string, expected: string) =>
      validFileString(path) && isString(content) && isString(expected)
        ? request('file:writeIfUnchanged', path, content, expected)
        : invalidFileArgument,
  }
}

function spreadsheetFiles(request: RequestMain) {
  return {
    pickImportFile: () => request('file:pickImportFile'),
    readBinary: async (path: string) =>
      validFileString(path) ? request('file:readBinary', path) : invalidFileArgument,
    // The suggested name must pass the same test as a path, so a blank name is answered without
    // asking for a dialog.
    exportSheetDialog: async (defaultName: string) =>
      validFileString(defaultName)
        ? request('file:exportSheetDialog', defaultName)
        : invalidFileArgument,
    writeSpreadsheet: async (path: string, contentBase64: string) =>
      validFileString(path) && isString(contentBase64)
        ? request('file:writeSpreadsheet', path, contentBase64)
        : invalidFileArgument,
  }
}

/**
 * Template calls have channels of their own, apart from `file:read` and `file:write`, though their
 * arguments are checked by the same rules.
 */
function templateFiles(request: RequestMain) {
  return {
    templateOpenDialog: () => request('file:templateOpenDialog'),
    templateSaveDialog: async (defaultName: string) =>
      validFileString(defaultName)
        ? request('file:templateSaveDialog', defaultName)
        : invalidFileArgument,
    readTemplate: async (path: string) =>
      validFileString(path) ? request('file:readTemplate', path) : invalidFileArgument,
    writeTemplate: async (path: string, content: string) =>
      validFileString(path) && isString(content)
        ? request('file:writeTemplate', path, content)
        : invalidFileArgument,
  }
}
