import type { DistributionRecipient, DistributionRevisionView } from '@contract/index'
import { scene } from '@/config/scene'

const { detail, manage } = scene.cloud.distributions

/** The main template first. */
export function revisionTemplateTexts(revision: DistributionRevisionView): string[] {
  return [revision, ...(revision.extraTemplates ?? [])].map(({ templateName, templateVersionNo }) =>
    manage.templateVersion(templateName, templateVersionNo),
  )
}

export function revisionDatasetText(revision: DistributionRevisionView): string {
  return manage.templateVersion(revision.datasetName, revision.datasetVersionNo)
}

export function recipientTargetText({ userId, userDisplayName }: DistributionRecipient): string {
  return userId === null ? detail.wholePoint : detail.onlyPrinter(userDisplayName ?? '')
}
