import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { ContentTooLargeError } from '@/core/cloudPackages/packageChecks'
import { cutText } from '@/core/cutText'
import { isRecord, parseJson, type JsonRecord } from '@/core/document/jsonRecord'
import type { ContentSource, PublisherLink } from '@bridge/cloud/publishRecords'
import {
  MAX_DATASET_TEXT_LENGTH,
  MAX_LIBRARY_NAME_LENGTH,
  MAX_TEMPLATE_TEXT_LENGTH,
} from '@contract/index'
import { CloudRequestError } from '../http/cloudRequestError'
import { datasetsOf, libraryUploads, templatesOf } from './libraryUploads'
import type { Send } from './operations'

type ProjectSource = Extract<ContentSource, { kind: 'project' }>

export interface ResolvedContent<Link = PublisherLink | null> {
  versions: { templateVersionId: string; datasetVersionId: string }
  extraTemplateVersionIds: string[]
  link: Link
}

export async function resolveContentSource(
  send: Send,
  teamId: string,
  source: ContentSource,
  publishedAs?: string,
): Promise<ResolvedContent> {
  if (source.kind === 'project') return uploadProject(send, teamId, source, publishedAs)
  const { templateVersionId, datasetVersionId, extraTemplateVersionIds = [] } = source
  return { versions: { templateVersionId, datasetVersionId }, extraTemplateVersionIds, link: null }
}

/**
 * Makes library versions of a project. What was made before a failure stays, and the next attempt
 * finds it by its name. The link of another team counts for nothing.
 */
export async function uploadProject(
  send: Send,
  teamId: string,
  source: Omit<ProjectSource, 'kind'>,
  publishedAs?: string,
): Promise<ResolvedContent<PublisherLink>> {
  const link = source.link?.teamId === teamId ? source.link : null
  const { name: datasetName, content } = fittingDataset(source)
  const versionNote = publishedAs ?? datasetName
  const templateLinks = new Map(Object.entries(link?.templateLinks ?? {}))
  const addTemplate = libraryUploads(templatesOf(send), versionNote)
  const addDataset = libraryUploads(datasetsOf(send), versionNote)

  async function uploadTemplate(text: string): Promise<string> {
    const { id, name } = readLocalTemplate(text)
    const added = await addTemplate({ linkedId: templateLinks.get(id), name, content: text })
    templateLinks.set(id, added.itemId)
    return added.versionId
  }

  const templateVersionId = await uploadTemplate(source.templateFileText)
  const extraTemplateVersionIds: string[] = []
  for (const { templateFileText } of source.extraTemplates ?? [])
    extraTemplateVersionIds.push(await uploadTemplate(templateFileText))
  const dataset = await addDataset({ linkedId: link?.datasetId, name: datasetName, content })
  return {
    versions: { templateVersionId, datasetVersionId: dataset.versionId },
    extraTemplateVersionIds,
    link: {
      kind: 'publisher',
      teamId,
      templateLinks: Object.fromEntries(templateLinks),
      datasetId: dataset.itemId,
      taskId: link?.taskId ?? null,
    },
  }
}

/** Refuses what the service does not take, and tables that no print point could open. */
function fittingDataset({
  templateFileText,
  extraTemplates = [],
  datasetSnapshotText,
}: Omit<ProjectSource, 'kind'>): { name: string; content: string } {
  const templates = [{ templateFileText }, ...extraTemplates]
  // The indentation alone can make a large table more than that.
  const content =
    datasetSnapshotText.length > MAX_DATASET_TEXT_LENGTH
      ? JSON.stringify(parseJson(datasetSnapshotText))
      : datasetSnapshotText
  const isTooLarge =
    content.length > MAX_DATASET_TEXT_LENGTH ||
    templates.some((each) => each.templateFileText.length > MAX_TEMPLATE_TEXT_LENGTH)
  if (isTooLarge) throw new CloudRequestError('CONTENT_TOO_LARGE')
  try {
    return { name: libraryName(parseDatasetSnapshot(content).meta.name), content }
  } catch (error) {
    throw error instanceof ContentTooLargeError ? new CloudRequestError('CONTENT_TOO_LARGE') : error
  }
}

function readLocalTemplate(text: string): { id: string; name: string } {
  const file = parseJson(text)
  const { id, name } =
    isRecord(file) && isRecord(file.template) ? file.template : ({} as JsonRecord)
  if (typeof id !== 'string') throw new CloudRequestError('VALIDATION_FAILED')
  return { id, name: libraryName(name) }
}

function libraryName(name: unknown): string {
  if (typeof name !== 'string' || name.trim() === '')
    throw new CloudRequestError('VALIDATION_FAILED')
  return cutText(name.trim(), MAX_LIBRARY_NAME_LENGTH)
}
