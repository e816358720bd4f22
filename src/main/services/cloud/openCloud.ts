import { brand } from '@brands/registry'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { Program } from '../program'
import { sendEvent } from '../requests/sendEvent'
import type { PrinterFacts } from './cloudPaths'
import { mockCloudEnabled } from './demo/demoSettings'
import { NO_SESSION } from './printerPolicy'
import { createCloudHandlers } from './requests/cloudHandlers'
import type { CloudHandlers } from './requests/handlerTypes'
import { stateWithoutAccounts } from './stateWithoutAccounts'

/** What the channels and the guards need of the cloud, once its code has been loaded. */
export interface Cloud {
  handlers: Record<string, CloudHandlers[keyof CloudHandlers]>
  printerFacts: () => Promise<PrinterFacts>
}

/** Chooses the backend, once in a run. All that this file imports stays out of the start's way. */
export async function openCloud(program: Program): Promise<Cloud> {
  const { app } = program.shell
  if (!mockCloudEnabled(app.isPackaged, process.env)) return withoutBackend()

  const { openDemonstration } = await import('./demo/openDemonstration')
  const { backend, printerFacts } = openDemonstration(app, brand.features.sameTeamMultiAccount)
  forwardEvents(backend, program)
  return { handlers: createCloudHandlers(backend), printerFacts }
}

function withoutBackend(): Cloud {
  return {
    handlers: {
      'cloud:getState': async () => stateWithoutAccounts('live'),
      'cloud:noteClipboardWrite': async () => {},
    },
    printerFacts: async () => NO_SESSION,
  }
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
