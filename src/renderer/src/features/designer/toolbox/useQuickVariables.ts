/*
 * Adds a ready-made serial, date or concat field to the active template in one call. The template
 * store creates a plain field first, then the new element gets a variable source with defaults for
 * its mode, and last it becomes the selection.
 */
import { scene } from '@/config/scene'
import { defaultSizeFor } from '@/core/designerTools/tools'
import type { VariableSource } from '@/core/document/records'
import { isKnownElement } from '@/core/elements/isKnownElement'
import { useTemplateStore } from '@/stores/template/templateStore'

export const quickVariables = ['serial', 'date', 'concat'] as const
export type QuickVariable = (typeof quickVariables)[number]

/** Each lands a little beside the one before, so that none hides another. */
const CASCADE = { startMm: 4, stepMm: 2, places: 5 }

/** Fields that count, tell the date or join texts, ready to print. */
export function useQuickVariables() {
  const store = useTemplateStore()

  /** False when the template takes no new element. */
  function addVariable(mode: QuickVariable): boolean {
    if (!store.activeTemplate) return false
    // Counts the elements on the template now, not past clicks, so deleting one can give a place
    // out again.
    const count = store.activeTemplate.elements
      .filter(isKnownElement)
      .filter(({ source }) => quickVariables.some((quick) => quick === source.mode)).length
    // With 6 such fields, 6 % 5 = 1 gives 4 + 1 * 2 = 6 mm; the sixth (count 5) starts again at 4
    // mm.
    const placeMm = CASCADE.startMm + (count % CASCADE.places) * CASCADE.stepMm
    const isAdded = store.addElement('field', placeMm, placeMm, defaultSizeFor('field'))
    // The new element is taken to be the last one, so addElement has to append.
    const added = store.activeTemplate.elements.at(-1)
    if (!isAdded || !added) return false
    store.updateElement(added.id, { source: variableSource(mode) }, { mergeable: false })
    store.setSelection([added.id])
    return true
  }

  return { addVariable }
}

function variableSource(mode: QuickVariable): VariableSource {
  const common = {
    prefix: '',
    suffix: '',
    columnKey: '',
    columnName: '',
    emptyBehavior: 'blank',
  } as const
  switch (mode) {
    case 'serial':
      return { ...common, mode, start: 1, step: 1, padLength: 4, increment: 'piece' }
    case 'date':
      return { ...common, mode, format: 'YYYY-MM-DD', offsetDays: 0 }
    case 'concat':
      return { ...common, mode, parts: [{ kind: 'text', value: scene.variable.toolbox.concat }] }
  }
}
