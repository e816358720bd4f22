/*
 * Checks what a page sends about distributions and builds the typed request from it. The parsers
 * of whole requests first refuse unknown keys, then test the members and copy the accepted ones
 * into a new object; the first failure throws, so no partial request gets out. The source of the
 * content comes in two kinds, stored versions or a project's texts, and each kind has its own
 * parser and its own set of keys.
 */
import type {
  ContentSource,
  DistributionCreateRequest,
  DistributionListQuery,
  DistributionRevisionRequest,
  PublisherLink,
} from '@bridge/cloud/publishRecords'
import {
  distributionRecipientInputSchema,
  MAX_DISTRIBUTION_TEMPLATES,
  MAX_NOTE_LENGTH,
  MAX_PUBLISHED_NAME_LENGTH,
  printConfigSchema,
  recipientLimitsSchema,
  type DistributionRecipientInput,
  type RecipientLimitsChange,
} from '@contract/index'
import { isRecord, type JsonRecord } from '@/core/document/jsonRecord'
import {
  assertOnlyKeys,
  isListOf,
  isTextOf,
  parsed,
  positiveInteger,
  refuse,
  status,
  strictRecord,
  uuid,
} from './plainArguments'

/**
 * The first template travels outside the list of extras, so it takes one place of the maximum.
 */
const MAX_EXTRA_TEMPLATES = MAX_DISTRIBUTION_TEMPLATES - 1
const INVALID_SOURCE = '内容来源格式无效'

export function parseDistributionCreate(value: unknown): DistributionCreateRequest {
  const label = '模板分发参数'
  const request = strictRecord(
    value,
    ['name', 'source', 'printConfig', 'recipients', 'note'],
    label,
  )
  // A missing name arrives here as `undefined`, since the key check refuses extra keys and not
  // missing ones.
  if (!isTextOf(request.name, 1, MAX_PUBLISHED_NAME_LENGTH)) refuse(`${label}格式无效`)
  return {
    name: request.name,
    ...parseNote(request.note, label),
    ...parseContent(request),
    recipients: parseRecipients(request.recipients),
  }
}

export function parseDistributionRevision(value: unknown): DistributionRevisionRequest {
  const label = '分发版本参数'
  const request = strictRecord(value, ['expectedRevision', 'source', 'printConfig', 'note'], label)
  return {
    ...parseNote(request.note, label),
    expectedRevision: positiveInteger(request.expectedRevision, 'expectedRevision'),
    ...parseContent(request),
  }
}

export function parseDistributionListQuery(value: unknown): DistributionListQuery | undefined {
  if (value === undefined) return undefined
  const {
    status: wanted,
    q,
    cursor,
  } = strictRecord(value, ['status', 'q', 'cursor'], '分发列表参数')
  // An empty `q` is kept, an empty `cursor` refused. `{ q: '' }` gives `{ q: '' }`, without keys
  // for `status` or `cursor`.
  return {
    ...(wanted !== undefined && { status: status(wanted, '分发状态无效') }),
    ...(q !== undefined && { q: isTextOf(q, 0, 100) ? q : refuse('搜索参数无效') }),
    ...(cursor !== undefined && { cursor: isTextOf(cursor, 1) ? cursor : refuse('游标参数无效') }),
  }
}

export function parseRecipients(value: unknown): DistributionRecipientInput[] {
  // At least one: an empty list is refused, and so is a missing one.
  if (!isListOf(value, 1, 100)) refuse('接收方格式无效')
  return value.map((recipient) => parsed(distributionRecipientInputSchema, recipient))
}

export function parseRecipientLimits(value: unknown): RecipientLimitsChange[] {
  if (!isListOf(value, 1, 200)) refuse('接收方限制格式无效')
  const changes = value.map((entry) => {
    const { recipientId, limits } = strictRecord(entry, ['recipientId', 'limits'], '接收方限制')
    return { recipientId: uuid(recipientId), limits: parsed(recipientLimitsSchema, limits) }
  })
  // The ids are compared after parsing. Two entries for one recipient leave a set of 1 against 2
  // changes, so the request is refused rather than one entry winning.
  if (new Set(changes.map(({ recipientId }) => recipientId)).size < changes.length)
    refuse('接收方限制不能重复')
  return changes
}

function parseNote(note: unknown, label: string): { note?: string } {
  // A note that was not given stays absent; an empty one is passed on as given.
  if (note === undefined) return {}
  return isTextOf(note, 0, MAX_NOTE_LENGTH) ? { note } : refuse(`${label}格式无效`)
}

function parseContent({ source, printConfig }: JsonRecord) {
  return { source: parseContentSource(source), printConfig: parsed(printConfigSchema, printConfig) }
}

function parseContentSource(source: unknown): ContentSource {
  // `kind` must be tested before the keys, since it decides which keys are allowed.
  if (isRecord(source) && source.kind === 'versions') return parseVersionsSource(source)
  if (isRecord(source) && source.kind === 'project') return parseProjectSource(source)
  return refuse(INVALID_SOURCE)
}

function parseVersionsSource(source: JsonRecord): ContentSource {
  assertOnlyKeys(
    source,
    ['kind', 'templateVersionId', 'extraTemplateVersionIds', 'datasetVersionId'],
    '内容来源',
  )
  const extraIds = source.extraTemplateVersionIds
  // `null` is refused too: only a left-out list counts as no extras.
  if (extraIds !== undefined && !isListOf(extraIds, 0, MAX_EXTRA_TEMPLATES)) refuse(INVALID_SOURCE)
  // An empty list is truthy and stays in the request. `map` also hands `uuid` an index, which it
  // ignores; a second parameter there would receive it.
  return {
    kind: 'versions',
    templateVersionId: uuid(source.templateVersionId),
    datasetVersionId: uuid(source.datasetVersionId),
    ...(extraIds && { extraTemplateVersionIds: extraIds.map(uuid) }),
  }
}

function parseProjectSource(source: JsonRecord): ContentSource {
  assertOnlyKeys(
    source,
    ['kind', 'templateFileText', 'extraTemplates', 'datasetSnapshotText', 'link'],
    '内容来源',
  )
  const { templateFileText, extraTemplates, datasetSnapshotText, link } = source
  if (!isTextOf(templateFileText, 0) || !isTextOf(datasetSnapshotText, 0)) refuse(INVALID_SOURCE)
  // `null` must be given to say that there is no link; leaving it out is refused.
  if (link !== null && !isRecord(link)) refuse(INVALID_SOURCE)
  return {
    kind: 'project',
    templateFileText,
    datasetSnapshotText,
    // It only says where to look first; the service decides what the account may write to.
    link: link as PublisherLink | null,
    ...(extraTemplates !== undefined && { extraTemplates: assertExtraTemplates(extraTemplates) }),
  }
}

function assertExtraTemplates(value: unknown): { templateFileText: string }[] {
  if (!isListOf(value, 0, MAX_EXTRA_TEMPLATES)) refuse(INVALID_SOURCE)
  // The keys are tested before the text, so `{ name: '' }` is refused for its unknown field and
  // not for the missing text.
  return value.map((extra) => {
    if (!isRecord(extra)) refuse(INVALID_SOURCE)
    assertOnlyKeys(extra, ['templateFileText'], '附加模板')
    const { templateFileText } = extra
    return isTextOf(templateFileText, 0) ? { templateFileText } : refuse(INVALID_SOURCE)
  })
}
