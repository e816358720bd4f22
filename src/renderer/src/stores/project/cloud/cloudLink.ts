import { isWorkingCopy, type CloudSource } from '@/core/document/cloudSource'
import type { CloudPrintContext } from '@/core/printLogs/cloudRecord'
import { setCloudPrintContextProvider } from '@/stores/printLog/cloudHandOver'
import type { ProjectDocument } from '../projectDocument'
import { logFailure } from '../projectLog'
import { createBaselineKeeper } from './baselineKeeper'
import { createDesktopUpdateNotice } from './desktopUpdateNotice'
import { createSharedStatus } from './sharedStatus'

/** The service refuses a record with a longer one. */
const MAX_APP_VERSION_LENGTH = 20

/** What the store knows of the cloud content that the open project is a copy of. */
export function createCloudLink(document: ProjectDocument) {
  const status = createSharedStatus(document)
  const baseline = createBaselineKeeper(document, declareOpenContent)
  const desktopNotice = createDesktopUpdateNotice()
  let cloudPrintContextRegistered = false

  /** For whenever the project's source may have become another. */
  function followSource(): void {
    const source = document.cloudSource.value
    desktopNotice.syncDesktopUpdateNotice(source)
    if (!cloudPrintContextRegistered && isWorkingCopy(source)) {
      cloudPrintContextRegistered = true
      setCloudPrintContextProvider(() =>
        cloudPrintContext(document.cloudSource.value, document.meta.value.appVersion),
      )
    }
    status.followSource()
    if (source?.kind !== 'shared') baseline.forget()
  }

  /** The main process judges what may be printed and exported by the content that was read last. */
  async function declareOpenContent(failedAction: string): Promise<void> {
    const path = document.filePath.value
    if (path === null) return declareUntitled().catch((error) => logFailure(failedAction, error))
    const answer = await api.file.read(path)
    if (!answer.ok) logFailure(failedAction, answer.error.code)
  }

  function stop(): void {
    if (cloudPrintContextRegistered) setCloudPrintContextProvider(null)
    cloudPrintContextRegistered = false
    status.stop()
  }

  return { status, baseline, desktopNotice, followSource, declareOpenContent, stop }
}

/** Left in the printer mode of content that it does not show, a project could be saved nowhere. */
async function declareUntitled(): Promise<void> {
  const { printerPolicy } = await api.cloud.getState()
  if (printerPolicy.content) await api.store.set('lastOpenedFile', null)
}

function cloudPrintContext(
  source: CloudSource | null,
  appVersion: string,
): CloudPrintContext | null {
  if (!source || source.kind === 'publisher') return null
  const { revision, templateVersionId, datasetVersionId } = source
  const clientAppVersion = appVersion.slice(0, MAX_APP_VERSION_LENGTH) || '0.0.0'
  const versions = { templateVersionId, datasetVersionId, clientAppVersion }
  return source.kind === 'task'
    ? { kind: 'task', taskId: source.taskId, taskRevision: revision, ...versions }
    : { kind: 'distribution', distributionId: source.distributionId, revision, ...versions }
}
