import type { ContentSource } from '@bridge/cloud/publishRecords'
import type { DistributionDetail, PublishedPrintConfig } from '@contract/index'
import { scene } from '@/config/scene'
import { packProjectTemplate, packTaskProject } from '@/core/cloudPackages/packProject'
import { loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'
import { withFallback } from '@/stores/cloud/cloudCalls'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { until } from '@/stores/until'
import { datasetNameOf, printConfigForDataset, publisherLinkOf } from '../../content/contentSource'
import { publishSaveTexts } from '../../content/contentTexts'
import { unprintableContent } from '../../content/unprintableContent'
import type { VersionChoice } from '../../content/versionChoice'
import { distributionErrorText } from '../distributionErrorText'
import { recipientInputs } from '../recipients/recipientLimits'
import type { DistributionDraft } from './useDistributionDraft'

type Outcome =
  { ok: true; distribution: DistributionDetail; message: string } | { ok: false; message: string }

interface Content {
  source: ContentSource
  printConfig: PublishedPrintConfig
}

const texts = scene.cloud.distributions.editor

export function submitDraft(draft: DistributionDraft): Promise<Outcome> {
  const thrown = refusal(distributionErrorText('INTERNAL_ERROR', 'publish'))
  const submit = draft.source === 'project' ? submitProject : submitVersions
  return withFallback('发布模板分发失败', () => submit(draft), thrown)
}

async function submitProject(draft: DistributionDraft): Promise<Outcome> {
  const project = useProjectStore()
  const isSameProject = sameProject()
  const isWhole = until(() => !useSheetStore().historyBusy)
  const [{ version }] = await Promise.all([
    api.system.getAppVersion(),
    loadBarcodeEncoder(),
    isWhole,
  ])
  const problem = isSameProject() ? unprintableContent(draft.tickedTemplates) : ''
  if (problem) return refusal(problem)
  // What the factories get should be what the office finds in its file later.
  const isChangedFile = project.isDirty && project.filePath !== null && !project.cloudSource
  if (isChangedFile && !(await project.save())) {
    return refusal(project.lastSaveIssue || publishSaveTexts.saveFailed)
  }
  const content =
    isSameProject() &&
    (await withFallback('打包要分发的工程失败', async () => projectContent(draft, version), null))
  return content ? send(draft, content) : refusal(texts.packFailed)
}

async function submitVersions(draft: DistributionDraft): Promise<Outcome> {
  const choice = draft.versionChoice
  return choice ? send(draft, versionsContent(choice)) : refusal(texts.chooseVersions)
}

function projectContent(draft: DistributionDraft, appVersion: string): Content | null {
  const [templateId, ...extraIds] = draft.tickedTemplates.map(({ id }) => id)
  if (templateId === undefined) return null
  const project = useProjectStore()
  const snapshot = project.snapshot()
  const name = datasetNameOf(project, draft.name.trim())
  const packed = packTaskProject(snapshot, { templateId, name, appVersion })
  const extraTemplates = extraIds.map((id) => ({
    templateFileText: packProjectTemplate(snapshot, id, { appVersion }).templateFileText,
  }))
  return {
    source: {
      kind: 'project',
      templateFileText: packed.templateFileText,
      ...(extraTemplates.length > 0 && { extraTemplates }),
      datasetSnapshotText: packed.datasetSnapshotText,
      link: publisherLinkOf(project.cloudSource),
    },
    printConfig: { ...snapshot.printConfig },
  }
}

function versionsContent(choice: VersionChoice): Content {
  const extraTemplateVersionIds = choice.extraTemplates.map((extra) => extra.templateVersionId)
  return {
    source: {
      kind: 'versions',
      templateVersionId: choice.templateVersionId,
      datasetVersionId: choice.datasetVersionId,
      ...(extraTemplateVersionIds.length > 0 && { extraTemplateVersionIds }),
    },
    printConfig: printConfigForDataset(choice),
  }
}

async function send(draft: DistributionDraft, content: Content): Promise<Outcome> {
  const { detail, name, selection, canSetLimits } = draft
  const { create, publishRevision } = api.cloud.distributions
  const note = draft.note.trim()
  const body = { ...content, ...(note && { note }) }
  const result = await (detail
    ? publishRevision(detail.id, { expectedRevision: detail.revision, ...body })
    : create({ name: name.trim(), recipients: recipientInputs(selection, canSetLimits), ...body }))
  if (!result.ok) return refusal(distributionErrorText(result.code, 'publish'))
  const { distribution } = result.value
  const message = detail ? texts.revised(distribution.revision) : texts.created(distribution.name)
  return { ok: true, distribution, message }
}

function refusal(message: string): Outcome {
  return { ok: false, message }
}
