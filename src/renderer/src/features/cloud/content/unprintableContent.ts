import { scene } from '@/config/scene'
import type { Template } from '@/core/document/records'
import { sentLabelsProblem } from '@/core/printJobs/sentLabels'
import { sheetLabels } from '@/stores/print/sheetLabels'
import { useProjectStore } from '@/stores/project/projectStore'

/** Why no print point could print the open project; empty when it could. Needs the barcode encoder. */
export function unprintableContent(templates: readonly Template[]): string {
  const { label } = useProjectStore()
  const now = new Date()
  for (const template of templates) {
    const labels = sheetLabels({ ...template, label: template.label ?? label })
    const reason = sentLabelsProblem(labels, now)
    if (reason !== null) return scene.cloud.publish.unprintable(reason)
  }
  return ''
}
