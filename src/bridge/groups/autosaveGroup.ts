/*
 * Turns autosave calls into requests on `autosave:` channels, with the arguments checked first. An
 * argument that fails its check does not reach the main process: the caller gets the shared
 * `invalidFileArgument` result instead of a rejection.
 */
import type { RequestMain } from '../mainProcess'
import { invalidFileArgument, isString, validFileString } from './fileArguments'

/** The path is that of the project that a backup belongs to, null for one that was never saved. */
export function createAutosaveGroup(request: RequestMain) {
  return {
    write: async (path: string | null, content: string) =>
      validBasePath(path) && isString(content)
        ? request('autosave:write', path, content)
        : invalidFileArgument,
    updateLive: async (path: string | null, content: string) =>
      validBasePath(path) && isString(content)
        ? request('autosave:updateLive', path, content)
        : invalidFileArgument,
    check: async (path: string | null) =>
      validBasePath(path) ? request('autosave:check', path) : invalidFileArgument,
    read: async (path: string | null) =>
      validBasePath(path) ? request('autosave:read', path) : invalidFileArgument,
    clear: async (path: string | null) =>
      validBasePath(path) ? request('autosave:clear', path) : invalidFileArgument,
  }
}

/**
 * Null needs its own test because `validFileString` refuses whatever is not a string. Undefined is
 * not null and fails, as does a blank string or one holding a NUL character.
 */
function validBasePath(path: unknown): boolean {
  return path === null || validFileString(path)
}
