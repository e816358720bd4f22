/*
 * Builds what the file handlers share: the registry, the service, the guards and two wrappers that
 * tie a handler to the senders it accepts. A wrapped handler checks its sender, runs its steps and
 * leaves it to the file service to turn the outcome into a result.
 */
import type { FileResult } from '@bridge/records'
import type { RequestSender } from '@shell/desktopShell'
import type { Guards } from '../cloud/fileGuards'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { FileService } from './fileService'

export interface FileHandlerServices {
  files: FileService
  guards: Guards
  senders: SenderRules
}

/** Makes a handler of the steps of one request. */
type FileAnswers = <T>(
  steps: (...args: unknown[]) => Promise<T>,
) => (sender: RequestSender, ...args: unknown[]) => Promise<FileResult<T>>

export interface FileRequests {
  registry: RequestRegistry
  files: FileService
  guards: Guards
  forMain: FileAnswers
  forMainOrPreview: FileAnswers
}

export function createFileRequests(
  registry: RequestRegistry,
  { files, guards, senders }: FileHandlerServices,
): FileRequests {
  /** A refused sender is a failure like any other here: it comes back in the answer. */
  const answersFor =
    (assertSender: (sender: RequestSender) => void): FileAnswers =>
    (steps) =>
    (sender, ...args) =>
      files.toFileResult(() => {
        // Inside the callback and ahead of the steps, so a refused sender starts none of them.
        assertSender(sender)
        return steps(...args)
      })

  // The two sender checks are handed over without their object, so they must not depend on "this".
  return {
    registry,
    files,
    guards,
    forMain: answersFor(senders.assertMainSender),
    forMainOrPreview: answersFor(senders.assertMainOrPreview),
  }
}
