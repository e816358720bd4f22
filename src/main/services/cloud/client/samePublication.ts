import { isDeepStrictEqual } from 'node:util'
import type {
  DistributionDetail,
  DistributionRecipientInput,
  PublishedPrintConfig,
  RecipientLimits,
  TaskDetail,
} from '@contract/index'

// Stored versions are published again and again, to others and in other ways. Only what agrees in all
// that was asked for is the publication whose answer was lost.

interface PublishedContent {
  createdBy: string
  templateVersionId: string
  extraTemplateVersionIds?: string[]
  datasetVersionId: string
  printConfig: PublishedPrintConfig
  qtyMode?: TaskDetail['qtyMode']
  plannedPieces?: number | null
  note?: string | null
}

interface Addressee {
  printPointId: string
  /** Null for the whole print point. */
  userId: string | null
  limits?: RecipientLimits
}

export function hasTaskRevision(
  { revisions }: TaskDetail,
  revision: number,
  wanted: PublishedContent,
): boolean {
  const published = revisions.find((each) => each.revision === revision)
  return published !== undefined && isSameContent(published, wanted)
}

/** As the current one: an old distribution may have begun with the same content. */
export function isDistributionRevision(
  { current }: DistributionDetail,
  revision: number,
  wanted: PublishedContent,
): boolean {
  const extraTemplateVersionIds = current.extraTemplates?.map((each) => each.templateVersionId)
  return (
    current.revision === revision && isSameContent({ ...current, extraTemplateVersionIds }, wanted)
  )
}

/** Limits that were not asked for are the service's to choose. */
export function isAddressedTo(
  addressees: readonly Addressee[],
  requested: readonly DistributionRecipientInput[],
): boolean {
  const wanted = requested.flatMap(({ printPointId, userIds, limits }) =>
    (userIds?.length ? userIds : [null]).map((userId) => ({ printPointId, userId, limits })),
  )
  const isAddressed = ({ printPointId, userId, limits }: Addressee) =>
    addressees.some(
      (each) =>
        each.printPointId === printPointId &&
        each.userId === userId &&
        (!limits || isDeepStrictEqual(each.limits, limits)),
    )
  return wanted.length === addressees.length && wanted.every(isAddressed)
}

function isSameContent(published: PublishedContent, wanted: PublishedContent): boolean {
  return isDeepStrictEqual(comparable(published), comparable(wanted))
}

/** Without the keys of the print configuration that only this program knows. */
function comparable({ printConfig, ...content }: PublishedContent) {
  const { qtyColumnKey, barcodeColumnKey, rangeMode, rangeStart, rangeEnd } = printConfig
  return [
    content.createdBy,
    content.templateVersionId,
    content.extraTemplateVersionIds ?? [],
    content.datasetVersionId,
    [qtyColumnKey, barcodeColumnKey, rangeMode, rangeStart, rangeEnd],
    content.qtyMode,
    content.plannedPieces,
    content.note ?? null,
  ]
}
