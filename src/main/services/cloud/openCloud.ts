import { brand } from '@brands/registry'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { CloudState } from '@bridge/cloud/cloudState'
import type { Program } from '../program'
import { sendEvent } from '../requests/sendEvent'
import type { CloudClient } from './client/cloudClient'
import { createDesktopCloudClient, startLiveCloud } from './client/desktopCloudClient'
import type { PrinterFacts } from './guards/verdicts'
import { mockCloudEnabled } from './demo/demoSettings'
import { createSharedDesktop } from './desktop/sharedDesktop'
import type { EnqueueRecordOf } from './queue/printingAccount'
import { createCloudHandlers } from './requests/cloudHandlers'
import type { CloudHandlers } from './requests/handlerTypes'

/** What the channels and the guards need of the cloud, once its code has been loaded. */
export interface Cloud {
  handlers: CloudHandlers
  printerFacts: () => Promise<PrinterFacts>
  enqueueRecordOf: EnqueueRecordOf
  /** Null beside the demonstration backend. */
  liveClient: CloudClient | null
}

/** Chooses the backend, once in a run. All that this file imports stays out of the start's way. */
export async function openCloud(program: Program): Promise<Cloud> {
  const { backend, printerFacts, liveClient } = await chooseBackend(program)
  keepOpenWork(backend, liveClient, program)
  const openOnDesktop = createSharedDesktop(backend, program)
  forwardEvents(backend, program)
  if (liveClient && brand.features.cloudPro) startLiveCloud(liveClient, program)
  const { enqueueRecordOf } = backend
  const handlers = createCloudHandlers(backend, openOnDesktop)
  return { handlers, printerFacts, enqueueRecordOf, liveClient }
}

async function chooseBackend(program: Program) {
  const { app } = program.shell
  if (mockCloudEnabled(app.isPackaged, process.env)) {
    const { openDemonstration } = await import('./demo/openDemonstration')
    return { ...openDemonstration(program, brand.features.sameTeamMultiAccount), liveClient: null }
  }
  const liveClient = createDesktopCloudClient(program)
  return { backend: liveClient, printerFacts: liveClient.printerSessionFacts, liveClient }
}

/** What the user had open when printer mode began can be saved where it was, also after a crash. */
function keepOpenWork(
  backend: CloudApi,
  liveClient: CloudClient | null,
  { guards }: Program,
): void {
  /** Null until the first state: a start in printer mode does not begin it. */
  let wasPrinterMode: boolean | null = null

  async function follow({ printerPolicy: { isPrinterMode, content } }: CloudState): Promise<void> {
    const begins = isPrinterMode && wasPrinterMode === false && !content
    wasPrinterMode = isPrinterMode
    if (!begins) return
    const open = await guards.localFiles.keepOpenFile()
    if (open?.path) await liveClient?.setScopedLastOpenedFile(open.path)
  }

  backend.onStateChanged((state) => void follow(state))
  backend.getState().then(follow, () => {})
}

function forwardEvents(backend: CloudApi, { windows }: Program): void {
  const mainWindow = () => windows.getMainWindow()
  backend.onStateChanged((state) => sendEvent(mainWindow(), 'cloud:state', state))
  backend.onTaskEvent((event) => sendEvent(mainWindow(), 'cloud:taskEvent', event))
  backend.distributions.onSharedEvent((event) =>
    sendEvent(mainWindow(), 'cloud:sharedEvent', event),
  )
  backend.onIdentityChanged((change) => {
    // It shows the labels of the identity that has left.
    windows.closePreviewWindow()
    sendEvent(mainWindow(), 'cloud:identityChanged', change)
  })
}
