import { knownRecords, type KnownRecords } from '@/core/document/knownRecords'
import { projectText, type SentProject } from '@/core/document/projectText'
import type { Project } from '@/core/document/records'
import type { FileResult } from '@bridge/records'

export type ProjectSender = ReturnType<typeof createProjectSender>

/** Sends projects to the main process, without the print records that it has already. */
export function createProjectSender() {
  let known: KnownRecords | null = null

  return {
    /** Told of every project that was read from a file or written to one. */
    noteRecords(sha256: string, project: Project): void {
      known = knownRecords(sha256, project)
    },

    async send<T>(
      project: SentProject,
      write: (text: string) => Promise<FileResult<T>>,
    ): Promise<FileResult<T>> {
      if (known) {
        const answer = await write(projectText(project, known))
        if (answer.ok || answer.error.code !== 'INVALID_ARGUMENT') return answer
        // It has read or written another file since, and knows only that.
      }
      return write(projectText(project))
    },
  }
}
