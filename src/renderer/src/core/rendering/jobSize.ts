import { appConfig } from '@/config/appConfig'
import { tooManyPieces } from '@/utils/errorMessages'

export class TooManyPiecesError extends Error {
  override readonly name = 'TooManyPiecesError'

  constructor(readonly totalPieces: number) {
    super(tooManyPieces(totalPieces, appConfig.maxJobPieces))
  }
}

/**
 * A wrong quantity column may ask for more labels than a page's memory holds. Ask before anything
 * expands rows into pieces; the message is for the user.
 */
export function checkJobSize(totalPieces: number): TooManyPiecesError | null {
  return totalPieces > appConfig.maxJobPieces ? new TooManyPiecesError(totalPieces) : null
}
