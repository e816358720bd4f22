import { scene } from '@/config/scene'
import { recipientSummaryLines } from '@/core/cloudRules/recipients'
import { multiTemplateTexts } from '../../content/contentTexts'
import type { CloudFact } from '../../parts/cloudFact'
import { limitsSummary } from '../recipients/recipientLimits'
import type { DistributionDraft } from './useDistributionDraft'

const { editor: texts, detail: detailTexts } = scene.cloud.distributions

/** What is about to be sent, for the user to check. */
export function summaryFacts(draft: DistributionDraft, projectRowCount: number): CloudFact[] {
  const nextRevision = (draft.detail?.revision ?? 0) + 1
  const { templates, dataset } = contentLines(draft, projectRowCount)
  const { recipients, limits } = recipientLines(draft)
  return [
    {
      label: texts.summaryName,
      lines: [`${draft.name.trim()} · ${texts.summaryRevision(nextRevision)}`],
    },
    {
      label: texts.summaryTemplate,
      lines: templates,
      remark: templates.length > 1 ? multiTemplateTexts.templateCount(templates.length) : '',
      role: 'cloud-distribution-summary-templates',
    },
    { label: texts.summaryDataset, lines: [dataset] },
    { label: texts.summaryPrintConfig, lines: [draft.printConfigLine] },
    { label: texts.summaryRecipients, lines: recipients },
    { label: texts.summaryLimits, lines: limits },
    { label: texts.summaryNote, lines: [draft.note.trim() || texts.summaryNoNote] },
  ]
}

function contentLines(draft: DistributionDraft, projectRowCount: number) {
  if (draft.source === 'project') {
    return {
      templates: draft.tickedTemplates.map(({ name }) => texts.summaryProjectTemplate(name)),
      dataset: texts.summaryProjectDataset(projectRowCount),
    }
  }
  const choice = draft.versionChoice
  if (!choice) return { templates: [], dataset: '' }
  const datasetVersion = texts.summaryVersion(choice.datasetName, choice.datasetVersionNo)
  return {
    templates: [choice, ...choice.extraTemplates].map(({ templateName, templateVersionNo }) =>
      texts.summaryVersion(templateName, templateVersionNo),
    ),
    dataset: `${datasetVersion}，${detailTexts.rows(choice.rowCount)}`,
  }
}

function recipientLines({ detail, selection, points }: DistributionDraft) {
  if (detail) {
    return {
      recipients: detail.recipients.map(({ printPointName, userId, userDisplayName }) =>
        texts.summaryRecipientLine(printPointName, userId && (userDisplayName ?? '')),
      ),
      limits: detail.recipients.map(
        ({ printPointName, limits }) => `${printPointName}：${limitsSummary(limits)}`,
      ),
    }
  }
  const nameOf = (pointId: string) => points?.find(({ id }) => id === pointId)?.name ?? pointId
  return {
    recipients: recipientSummaryLines(selection, points ?? []),
    limits: [...selection].map(([id, { limits }]) => `${nameOf(id)}：${limitsSummary(limits)}`),
  }
}
