import type { LabelLayout } from '@/core/document/records'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { planLabels, type LabelPlan } from '@/core/printJobs/planLabels'
import {
  buildRequiredFieldIssues,
  requiredIssuesFor,
  type RequiredFieldIssue,
} from '@/core/printJobs/requiredFields'
import { computePageGeometry, type PageGeometry } from '@/core/rendering/pageGeometry'

export interface PreviewPlan extends LabelPlan {
  /** One for each page. */
  readonly pageGeometries: readonly PageGeometry[]
  readonly maxPageWidthMm: number
  readonly requiredIssues: readonly RequiredFieldIssue[]
  /** For each template, the ids of the rows that leave one of its required fields blank. */
  readonly requiredMissing: readonly ReadonlySet<string>[]
}

/** The pages are whole sheets, also where the printer will get them row by row. */
export function planPreview(source: LabelSource, now: Date): PreviewPlan {
  // Templates that take turns make a run of every row: they share their few geometries.
  const geometries = new Map<LabelLayout, PageGeometry>()
  function geometryOf(label: LabelLayout): PageGeometry {
    const geometry = geometries.get(label) ?? computePageGeometry(label)
    geometries.set(label, geometry)
    return geometry
  }
  const plan = planLabels(source, now, { pageLayout: geometryOf })
  const { layout, runs, checkedRows } = plan
  return {
    ...plan,
    pageGeometries: runs.flatMap(({ label, pages }) =>
      Array<PageGeometry>(pages.endIndexExclusive - pages.startIndex).fill(geometryOf(label)),
    ),
    maxPageWidthMm: Math.max(...layout.labels.map((label) => geometryOf(label).widthMm)),
    requiredIssues: requiredIssuesFor(layout.templates, checkedRows),
    requiredMissing: layout.templates.map(({ elements }) => {
      const issues = buildRequiredFieldIssues({ ...checkedRows, elements })
      return new Set(issues.map(({ rowId }) => rowId))
    }),
  }
}
