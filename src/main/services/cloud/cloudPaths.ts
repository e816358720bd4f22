import { isRecord, parseJson } from '@/core/document/jsonRecord'

/** Whose work the guards are judging. */
export interface PrinterFacts {
  identity: 'none' | 'local' | 'account'
  roleFacts: {
    role: 'admin' | 'designer' | 'printer'
    printPoint: { allowQtyEdit: boolean; allowExport: boolean } | null
  } | null
  hasSession: boolean
  userCacheRoot: string | null
  permissions?: { version: number; codes: readonly string[] } | null
  /** Everything the cloud keeps on this computer lies below it; null while there is none. */
  cloudRoot: string | null
}

export type Verdict = 'allowed' | 'forbidden'

/** No account can sign in yet, so no cloud folder exists and no path lies in one. */
export const isCloudPath: (cloudRoot: string | null, path: string) => Promise<boolean> = async () =>
  false

export async function pathVerdict(facts: PrinterFacts, path: string): Promise<Verdict> {
  return (await isCloudPath(facts.cloudRoot, path)) ? 'forbidden' : 'allowed'
}

/** A task or a shared template belongs to an account, wherever its file was copied to. */
export function contentVerdict(facts: PrinterFacts, projectText: string): Verdict {
  return facts.identity !== 'account' && isReceivedContent(projectText) ? 'forbidden' : 'allowed'
}

/** What is not JSON carries no mark; the file service refuses it on its own terms. */
function isReceivedContent(projectText: string): boolean {
  const project = parseJson(projectText)
  if (!isRecord(project) || !isRecord(project.cloud)) return false
  return project.cloud.kind === 'task' || project.cloud.kind === 'shared'
}
