import {
  UNKNOWN_TIME,
  type ElementType,
  type LabelElement,
  type Template,
} from '@/core/document/records'
import { patchElement, type ElementPatch } from '@/core/elements/normalizeElement'
import { newElement } from '@/core/templates/newElement'

export type Box = readonly [x: number, y: number, width: number, height: number]

/** As the designer makes it; its id is its fixed text too. */
export function elementOf(
  id: string,
  type: ElementType,
  [x, y, width, height]: Box,
  patch: ElementPatch = {},
): LabelElement {
  const made = newElement(type, { x, y }, { width, height, value: id }, [])
  return patchElement(made, { id, ...patch })
}

export function boundTo(columnKey: string, columnName: string, more: object = {}): ElementPatch {
  return { source: { mode: 'column', columnKey, columnName, ...more } }
}

export function templateOf(elements: readonly LabelElement[], more: Partial<Template> = {}) {
  const stacked = elements.map((element, index) => ({ ...element, zIndex: index + 1 }))
  return {
    id: 'template',
    name: '吊牌',
    createdAt: UNKNOWN_TIME,
    updatedAt: UNKNOWN_TIME,
    elements: stacked,
    ...more,
  }
}

export const PASSWORD_LOCK = {
  algorithm: 'scrypt',
  salt: `${'A'.repeat(22)}==`,
  hash: `${'A'.repeat(43)}=`,
  cost: 16384,
  blockSize: 8,
  parallelization: 1,
  keyLength: 32,
} as const
