import type { CloudState } from '@bridge/cloud/cloudState'
import type { ContentSource, PublisherLink } from '@bridge/cloud/publishRecords'
import type { PublishedPrintConfig } from '@contract/index'
import type { CloudSource } from '@/core/document/cloudSource'
import { hasPermissionCode } from '@/stores/cloud/cloudGates'
import type { useProjectStore } from '@/stores/project/projectStore'
import type { VersionChoice } from './versionChoice'

type ContentSourceKind = ContentSource['kind']
type NamedProject = Pick<ReturnType<typeof useProjectStore>, 'name' | 'filePath'>

/** The header is row 1. */
const FIRST_DATA_ROW = 2

export function contentSourceAllowed(state: CloudState | null, kind: ContentSourceKind): boolean {
  if (kind === 'versions') return hasPermissionCode(state, 'library.view')
  return (
    hasPermissionCode(state, 'library.edit') && hasPermissionCode(state, 'library.publish_version')
  )
}

export function defaultContentSource(state: CloudState | null): ContentSourceKind {
  const hasOnlyVersions =
    !contentSourceAllowed(state, 'project') && contentSourceAllowed(state, 'versions')
  return hasOnlyVersions ? 'versions' : 'project'
}

export function printConfigForDataset({
  rowCount,
  qtyColumnKey,
  barcodeColumnKey,
}: Pick<VersionChoice, 'rowCount' | 'qtyColumnKey' | 'barcodeColumnKey'>): PublishedPrintConfig {
  return {
    qtyColumnKey,
    barcodeColumnKey,
    rangeMode: 'checked',
    rangeStart: FIRST_DATA_ROW,
    rangeEnd: Math.max(FIRST_DATA_ROW, rowCount + 1),
  }
}

/** Empty for a project that was never saved: all of those would go out under the same name. */
export function projectNameOf({ name, filePath }: NamedProject): string {
  return filePath ? name.trim() : ''
}

/** How colleagues find the table in the library. */
export function datasetNameOf(project: NamedProject, publishedName: string): string {
  return projectNameOf(project) || publishedName
}

export function publisherLinkOf(source: CloudSource | null): PublisherLink | null {
  return source?.kind === 'publisher' ? source : null
}
