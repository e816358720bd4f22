import type { CloudLibraryApi } from '@bridge/cloud/cloudApi'
import type { ClientContext } from './cloudClientDeps'
import { call, callFor } from './operations'

export function createLibrary(context: ClientContext): CloudLibraryApi {
  const downloadVersion =
    (route: 'getTemplateVersion' | 'getDatasetVersion') => (id: string, no: number) =>
      call(context, async (send) => {
        const { download } = await send(route, { params: { id, no } })
        return (await context.transport.download(download.url)).toString()
      })

  return {
    listTemplates: () => callFor(context, 'listTemplates', 'items'),
    listTemplateVersions: (id) =>
      callFor(context, 'listTemplateVersions', 'items', { params: { id } }),
    listDatasets: () => callFor(context, 'listDatasets', 'items'),
    listDatasetVersions: (id) =>
      callFor(context, 'listDatasetVersions', 'items', { params: { id } }),
    downloadTemplateVersion: downloadVersion('getTemplateVersion'),
    downloadDatasetVersion: downloadVersion('getDatasetVersion'),
    restoreTemplateVersion: (id, no, expectedCurrentVersionNo, note) =>
      callFor(context, 'restoreTemplateVersion', 'version', {
        params: { id, no },
        body: { expectedCurrentVersionNo, note },
      }),
    restoreDatasetVersion: (id, no, expectedCurrentVersionNo, note) =>
      callFor(context, 'restoreDatasetVersion', 'version', {
        params: { id, no },
        body: { expectedCurrentVersionNo, note },
      }),
  }
}
