import { brand } from '@brands/registry'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import type { ProjectContext } from '../projectContext'
import type { Saving } from '../saving'
import type { CloudOpenResult } from './cloudContract'
import type { OpenCloudDistribution } from './sharedOpening'

type RevisionSwitchServices = Pick<Saving, 'save' | 'saveAs'> & {
  readonly openCloudDistribution: OpenCloudDistribution
}

/** From the open revision of a shared template to its newest. */
export function revisionSwitch(
  { document, changes, cloud }: ProjectContext,
  { save, saveAs, openCloudDistribution }: RevisionSwitchServices,
) {
  const templates = useTemplateStore()
  const latestRevision = () => cloud.status.sharedTemplate.value?.latestRevision

  async function switchSharedTemplateToLatest(): Promise<CloudOpenResult> {
    const source = document.cloudSource.value
    if (source?.kind !== 'shared') return { ok: false, code: 'NOT_FOUND' }
    // Labels that come out from now on would be missing in the copy that stays.
    if (useActivityStore().diskPrinting()) return { ok: false, code: 'REVISION_PRINTING' }
    if (changes.isDirty.value && !(await save())) return { ok: false, code: 'CANCELLED' }
    const activeName = templates.activeTemplate?.name
    const result = brand.features.sharedOntoDesktop
      ? await openCloudDistribution(source.distributionId, latestRevision(), 'update')
      : await openCloudDistribution(source.distributionId)
    const namesake = templates.templates.find(({ name }) => name === activeName)
    if (result.ok && namesake) templates.setActiveTemplate(namesake.id)
    return result
  }

  async function saveLocalCopyThenSwitch(): Promise<CloudOpenResult> {
    const source = document.cloudSource.value
    // The copy leaves the cloud, and all that is known of the template goes with that.
    const revision = latestRevision()
    if (source?.kind !== 'shared' || revision === undefined) return { ok: false, code: 'NOT_FOUND' }
    if (!(await saveAs())) return { ok: false, code: 'CANCELLED' }
    return openCloudDistribution(source.distributionId, revision, 'update')
  }

  return { switchSharedTemplateToLatest, saveLocalCopyThenSwitch }
}
