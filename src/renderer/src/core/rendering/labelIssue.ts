import type { LabelElement } from '../document/records'
import type { LabelDrawing, LabelIssueKind } from './types'

/** The label is drawn all the same; the preview lists what differs from the design. */
export function reportIssue(
  { issues }: Pick<LabelDrawing, 'issues'>,
  { id, name }: Pick<LabelElement, 'id' | 'name'>,
  kind: LabelIssueKind,
  detail: string,
): void {
  issues.push({ elementId: id, elementName: name, kind, detail })
}
