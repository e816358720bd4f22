import { findColumnBinding } from '../document/columnBinding'
import type { ElementSource, LabelElement } from '../document/records'
import { isVariableMode } from '../document/sourceModes'
import { SettingError } from './settingError'
import { evaluateVariableSource, type VariableContext } from './variableSource'

/** What an element's source gives for one label, as a fixed text. */
export function resolvePreviewSource(
  { source }: Pick<LabelElement, 'source'>,
  context: VariableContext,
): ElementSource {
  if (source.mode === 'column') {
    const { prefix, suffix, emptyBehavior } = source
    const { index } = findColumnBinding(context.columns, source)
    return { mode: 'static', value: context.row.cells[index] ?? '', prefix, suffix, emptyBehavior }
  }
  if (!isVariableMode(source.mode)) return source
  // The value has the affixes already.
  return {
    mode: 'static',
    value: valueOrReason(source, context),
    prefix: '',
    suffix: '',
    emptyBehavior: source.emptyBehavior,
  }
}

/** A source with an impossible setting must stay in view, where it can be put right. */
function valueOrReason(source: ElementSource, context: VariableContext): string {
  try {
    return evaluateVariableSource(source, context).value
  } catch (error) {
    if (error instanceof SettingError) return error.message
    throw error
  }
}
