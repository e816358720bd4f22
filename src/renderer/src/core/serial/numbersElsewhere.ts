import { isRecord } from '../document/jsonRecord'
import type { PrintConfig } from '../document/records'
import { placeBehindPrinted } from './printedNumbers'
import { indexOr } from './rowOrigin'
import type { RunningNumber } from './runningNumbers'
import {
  readSerialContinuation,
  readUsedNumbers,
  SERIAL_CONTINUATION_KEY,
  withContinuation,
} from './serialConfig'

interface OrderPieces {
  /** That are out of the order. */
  readonly total: number
  /** Whose numbers the project has counted. */
  readonly known: number
}

/**
 * The next job's numbers begin behind those of labels that were printed elsewhere. All that is known
 * of them is how many there are, and a label takes one place at most, among the rows too.
 */
export function withNumbersElsewhere(
  config: PrintConfig,
  numbers: readonly RunningNumber[],
  { total, known }: OrderPieces,
): PrintConfig {
  const continuation = config[SERIAL_CONTINUATION_KEY]
  // Until a job is printed, they may be asked for again and again.
  const counted = isRecord(continuation) ? indexOr(continuation.countedElsewhere, 0) : 0
  const added = total - Math.max(known, counted)
  if (numbers.length === 0 || added <= 0) return config
  const behind = withNumbersGoingOn(config, numbers)
  const { next, ...used } = readUsedNumbers(behind)
  const { serialContinuation } = withContinuation(behind, true, {
    ...used,
    next: { pieceIndex: next.pieceIndex + added, rowIndex: next.rowIndex + added },
  })
  return {
    ...config,
    [SERIAL_CONTINUATION_KEY]: { ...Object(serialContinuation), countedElsewhere: total },
  }
}

/** Also where each job began anew: whoever goes on with it knows nothing of the numbers before. */
export function withNumbersGoingOn(
  config: PrintConfig,
  numbers: readonly RunningNumber[],
): PrintConfig {
  if (numbers.length === 0 || readSerialContinuation(config).enabled) return config
  const used = readUsedNumbers(config)
  const next = placeBehindPrinted(used.printed, numbers, used.next)
  return withContinuation(config, true, { ...used, next })
}
