import { errorMessage } from '@main/services/printing/errorMessage'
import { CloudRequestError, TIMED_OUT } from './cloudRequestError'

/** Half of what a line of 128 kbit/s carries. */
const SLOWEST_BYTES_PER_MS = 8

interface TransferTime {
  /** The time for the exchange, whatever its size. */
  limitMs: number
  bytesToSend?: number
}

/** How an exchange gets its cancelling signal and reads its answer. */
interface Transfer {
  signal: AbortSignal
  /** No more than the piece that passes the limit: an answer may have no end. */
  bytesOf: (response: Response, maxBytes?: number) => Promise<Buffer>
}

/** The time is over head and body together, and grows with every byte: large ones need longer on a slow line. */
export async function timedTransfer<T>(
  { limitMs, bytesToSend = 0 }: TransferTime,
  exchange: (transfer: Transfer) => Promise<T>,
): Promise<T> {
  const canceller = new AbortController()
  let endsAt = performance.now() + limitMs
  let timer: NodeJS.Timeout | undefined

  function grantTimeFor(bytes: number) {
    endsAt += bytes / SLOWEST_BYTES_PER_MS
    clearTimeout(timer)
    timer = setTimeout(() => canceller.abort(), endsAt - performance.now())
  }

  async function bytesOf({ body }: Response, maxBytes = Infinity): Promise<Buffer> {
    const pieces: Uint8Array[] = []
    let size = 0
    for await (const piece of body ?? []) {
      grantTimeFor(piece.byteLength)
      pieces.push(piece)
      if ((size += piece.byteLength) > maxBytes) break
    }
    return Buffer.concat(pieces)
  }

  try {
    grantTimeFor(bytesToSend)
    return await exchange({ signal: canceller.signal, bytesOf })
  } catch (error) {
    const details = canceller.signal.aborted ? TIMED_OUT : undefined
    canceller.abort()
    throw error instanceof CloudRequestError
      ? error
      : new CloudRequestError('NETWORK_OFFLINE', errorMessage(error), details)
  } finally {
    clearTimeout(timer)
  }
}
