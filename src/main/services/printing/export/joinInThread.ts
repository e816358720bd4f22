import { runInThread } from '../../runInThread'
import type { JoinedPdf } from './joinPdfs'

export type JoinPdfs = (files: readonly Uint8Array[]) => Promise<JoinedPdf>

/** `script` is the built `joinThread`: its library is loaded with the first long export. */
export const joinInThread: (script: string) => JoinPdfs = runInThread
