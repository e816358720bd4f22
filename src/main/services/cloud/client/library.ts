/*
 * Lists the library's templates and datasets with their versions, downloads the content of a
 * version and restores earlier ones. Templates and datasets run through parallel routes, and share
 * one download function that is given its route. A download takes two steps: the service first
 * describes the version and names a URL, then the transport fetches the content from there.
 */
import type { CloudLibraryApi } from '@bridge/cloud/cloudApi'
import { matchesContent } from '../caches/packageContent'
import { CloudRequestError } from '../http/cloudRequestError'
import type { ClientContext } from './cloudClientDeps'
import { call, callFor } from './operations'

export function createLibrary(context: ClientContext): CloudLibraryApi {
  const downloadVersion =
    (route: 'getTemplateVersion' | 'getDatasetVersion') => (id: string, no: number) =>
      call(context, async (send) => {
        const { version, download } = await send(route, { params: { id, no } })
        const content = await context.transport.download(download.url, version.size)
        // The content arrives apart from its description, so it is compared with that before
        // anyone gets it as text. A mismatch fails the whole call.
        if (!matchesContent(version, content)) throw new CloudRequestError('HASH_MISMATCH')
        return content.toString()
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
    // Sends two version numbers: `no` is the one to bring back, the other is the one that the
    // caller takes for current. To restore version 3 while 7 is current, they are 3 and 7.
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
