import { createAutosave } from './autosave'
import { createChanges } from './changes'
import { createCloudLink } from './cloud/cloudLink'
import { createDiskConflict } from './diskConflict'
import { createDiskState } from './diskState'
import { createFileFailures } from './fileFailures'
import { createLifecycle } from './lifecycle'
import { createNotices } from './notices'
import { createProjectDocument } from './projectDocument'
import { createRecentFiles } from './recentFiles'
import { createProjectSender } from './projectSender'
import { createSaveGuards } from './saveGuards'

export type ProjectContext = ReturnType<typeof createProjectContext>

/** What the operations of the project store work with. */
export function createProjectContext() {
  const lifecycle = createLifecycle()
  const document = createProjectDocument()
  const changes = createChanges(document)
  const guards = createSaveGuards(document)
  const sender = createProjectSender()
  const disk = createDiskState()
  return {
    lifecycle,
    document,
    changes,
    guards,
    autosave: createAutosave({ document, changes, guards, lifecycle, sender, disk }),
    sender,
    failures: createFileFailures(document),
    notices: createNotices(),
    recent: createRecentFiles(),
    disk,
    conflict: createDiskConflict(),
    cloud: createCloudLink(document),
  }
}
