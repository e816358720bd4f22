import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { cutText } from '@/core/cutText'
import { isRecord, parseJson, type JsonRecord } from '@/core/document/jsonRecord'
import type { ContentSource, PublisherLink } from '@bridge/cloud/publishRecords'
import {
  createDatasetVersionRequestSchema,
  createTemplateVersionRequestSchema,
  type DatasetSummary,
  type TemplateSummary,
} from '@contract/index'
import type { RouteCallInput } from '../http/apiTransport'
import { CloudRequestError } from '../http/cloudRequestError'
import type { Send } from './operations'

const MAX_LIBRARY_NAME_LENGTH = 60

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
): Promise<ResolvedContent> {
  if (source.kind === 'project') return uploadProject(send, teamId, source)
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
): Promise<ResolvedContent<PublisherLink>> {
  const link = source.link?.teamId === teamId ? source.link : null
  const { name: datasetName, content } = fittingDataset(source)
  const templateLinks = new Map(Object.entries(link?.templateLinks ?? {}))
  const uploadTemplate = await templateUploader(send, templateLinks)
  const templateVersionId = await uploadTemplate(source.templateFileText)
  const extraTemplateVersionIds: string[] = []
  for (const { templateFileText } of source.extraTemplates ?? [])
    extraTemplateVersionIds.push(await uploadTemplate(templateFileText))

  const { items } = await send('listDatasets')
  const dataset =
    findInLibrary(items, link?.datasetId, datasetName) ??
    (await send('createDataset', { body: { name: datasetName } })).dataset
  const { version } = await send('createDatasetVersion', versionRequest(dataset, content))
  return {
    versions: { templateVersionId, datasetVersionId: version.id },
    extraTemplateVersionIds,
    link: {
      kind: 'publisher',
      teamId,
      templateLinks: Object.fromEntries(templateLinks),
      datasetId: dataset.id,
      taskId: link?.taskId ?? null,
    },
  }
}

/** The function answers the id of a template's version, and notes in `links` where it went. */
async function templateUploader(send: Send, links: Map<string, string>) {
  const { items } = await send('listTemplates')
  const used = new Set<string>()

  return async (text: string): Promise<string> => {
    const { id, name } = readLocalTemplate(text)
    const template =
      findInLibrary(items, links.get(id), name) ??
      (await send('createTemplate', { body: { name } })).template
    // Two templates of the project would become versions of one.
    if (used.has(template.id)) throw new CloudRequestError('VALIDATION_FAILED')
    used.add(template.id)
    items.push(template)
    const { version } = await send('createTemplateVersion', versionRequest(template, text))
    links.set(id, template.id)
    return version.id
  }
}

function findInLibrary<Item extends { id: string; name: string }>(
  items: Item[],
  linkedId: string | null | undefined,
  name: string,
) {
  return items.find((item) => item.id === linkedId) ?? items.find((item) => item.name === name)
}

function versionRequest(
  { id, currentVersionNo }: TemplateSummary | DatasetSummary,
  content: string,
): RouteCallInput {
  return { params: { id }, body: { content, expectedCurrentVersionNo: currentVersionNo } }
}

/** Refuses what the service does not take, and tables that no print point could open. */
function fittingDataset({
  templateFileText,
  extraTemplates = [],
  datasetSnapshotText,
}: Omit<ProjectSource, 'kind'>): { name: string; content: string } {
  const templateTexts = [templateFileText, ...extraTemplates.map((extra) => extra.templateFileText)]
  const { content: templateContent } = createTemplateVersionRequestSchema.shape
  const { content: datasetContent } = createDatasetVersionRequestSchema.shape
  try {
    for (const text of templateTexts) templateContent.parse(text)
    // The indentation alone can make a large table more than that.
    const content = datasetContent.safeParse(datasetSnapshotText).success
      ? datasetSnapshotText
      : datasetContent.parse(JSON.stringify(parseJson(datasetSnapshotText)))
    return { name: libraryName(parseDatasetSnapshot(content).meta.name), content }
  } catch {
    throw new CloudRequestError('CONTENT_TOO_LARGE')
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
