import {
  SOURCE_MODES,
  VARIABLE_SOURCE_MODES,
  type SourceMode,
  type VariableSourceMode,
} from './records'

/** Variable sources nest this deep below an element's own source. */
export const MAX_SOURCE_DEPTH = 32

export function isSourceMode(value: unknown): value is SourceMode {
  return SOURCE_MODES.some((mode) => mode === value)
}

export function isVariableMode(value: unknown): value is VariableSourceMode {
  return VARIABLE_SOURCE_MODES.some((mode) => mode === value)
}
