import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import type { BindingStatus } from '@/core/document/columnBinding'
import type { TemplateImportPreview } from '@/stores/template/fileActions'
import { templateTexts } from '../templateTexts'

type Bindings = TemplateImportPreview['bindings']

const texts = scene.templateImport
const SEPARATOR = ' · '
const STATUS_NAMES = {
  ...texts,
  byColumn: templateTexts.byColumn,
  ...(brand.features.bindsByColumnLetter && { byKey: templateTexts.otherHeader }),
}
const COUNTED: readonly BindingStatus[] = [
  brand.features.bindsByColumnLetter ? 'byColumn' : 'byName',
  'byKey',
  'lost',
]
const LISTS = [
  { status: 'byColumn', tone: 'success', hints: [] },
  { status: 'byName', tone: 'success', hints: [] },
  { status: 'byKey', tone: 'warning', hints: [texts.fallbackHint] },
  { status: 'lost', tone: 'danger', hints: [texts.lostHint] },
] as const

export function bindingCounts(bindings: Bindings): string {
  return COUNTED.map(
    (status) => `${STATUS_NAMES[status]} ${withStatus(bindings, status).length}`,
  ).join(SEPARATOR)
}

/** From those that need no look to those that would print empty; no list without a line. */
export function bindingLists(bindings: Bindings) {
  return LISTS.map(({ status, tone, hints }) => ({
    status,
    tone,
    lines: withStatus(bindings, status).map((binding) =>
      [binding.elementName, columnOf(binding), ...hints]
        // Of a column that had no header, or has no letter any more, only the other is known.
        .filter((part) => part !== '')
        .join(SEPARATOR),
    ),
  })).filter(({ lines }) => lines.length > 0)
}

function columnOf({ columnKey, originalColumnName, status }: Bindings[number]): string {
  if (!brand.features.bindsByColumnLetter) return originalColumnName
  const isDoubtful = status === 'byKey'
  return isDoubtful ? scene.bindingCheck.lostColumn(columnKey, originalColumnName) : columnKey
}

function withStatus(bindings: Bindings, status: BindingStatus): Bindings {
  return bindings.filter((binding) => binding.status === status)
}
