/*
 * Assembles the one object through which a page reaches the main process. createApi turns the
 * transport into a single request function and hands it to each group, so all groups ask in the
 * same way. Some groups take the transport itself as well, beside the request function. The Api
 * type is derived from the returned object, so a method added to a group appears in it without a
 * second declaration.
 */
import type { PageTransport } from '@shell/pageTransport'
import { createAutosaveGroup } from './groups/autosaveGroup'
import { createCloudGroup } from './groups/cloud/cloudGroup'
import { createDataSourceGroup } from './groups/dataSourceGroup'
import { createFileGroup } from './groups/fileGroup'
import { createDesignerGroup, createPreviewGroup } from './groups/previewGroups'
import { createExportGroup, createPrintGroup } from './groups/printGroups'
import {
  createDiagnosticsGroup,
  createLogGroup,
  createStoreGroup,
  createSystemGroup,
} from './groups/serviceGroups'
import { createUpdateGroup } from './groups/updateGroup'
import { createWindowGroup } from './groups/windowGroup'
import { createRequestMain } from './mainProcess'

/** All that a page can reach outside itself. */
export type Api = ReturnType<typeof createApi>

/** Both windows get every method; the main process decides which requests it serves to whom. */
export function createApi(transport: PageTransport) {
  const request = createRequestMain(transport)
  // Object.freeze is shallow: the outer call keeps a group from being replaced, the inner ones
  // keep a group's own members from being changed.
  return Object.freeze({
    autosave: Object.freeze(createAutosaveGroup(request)),
    file: Object.freeze(createFileGroup(request)),
    window: Object.freeze(createWindowGroup(request, transport)),
    designer: Object.freeze(createDesignerGroup(request)),
    preview: Object.freeze(createPreviewGroup(request, transport)),
    store: Object.freeze(createStoreGroup(request)),
    system: Object.freeze(createSystemGroup(request)),
    log: Object.freeze(createLogGroup(request)),
    print: Object.freeze(createPrintGroup(request)),
    export: Object.freeze(createExportGroup(request, transport)),
    diagnostics: Object.freeze(createDiagnosticsGroup(request)),
    update: Object.freeze(createUpdateGroup(request, transport)),
    cloud: Object.freeze(createCloudGroup(request, transport)),
    dataSource: Object.freeze(createDataSourceGroup(request, transport)),
  })
}
