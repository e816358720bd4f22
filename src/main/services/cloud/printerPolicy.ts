import { scene } from '@/config/scene'
import {
  cloudSharedTemplatePrintBlocked,
  cloudTaskPrintBlocked,
} from '@/utils/errorMessages/sharedTemplates'
import type { Project } from '@/core/document/records'
import type { PrintBlock, PrinterPolicy } from '@bridge/cloud/cloudState'
import type { PrintJobHome } from '@bridge/records'
import {
  BUILTIN_PRESET_CODES,
  PERMISSION_CODES,
  type PermissionCode,
} from '@contract/permissions/codeTables'
import type { LogService } from '../log/logService'
import type { CloudContentState, PrinterFacts } from './guards/verdicts'
import { markerOfCopy, markerOfProject, type CloudContentMarker } from './guards/contentMarker'
import type { SharedReference } from './guards/projectFingerprint'

/** One rule serves the guards and the state that the pages see: what they show is what holds. */

/** Knows which cloud content is open and what has become of it. */
export interface CloudContentAuthority {
  noteOpened: (marker: CloudContentMarker | null) => Promise<void>
  /** Null for the content of another account. */
  contentState: (marker: CloudContentMarker) => Promise<CloudContentState | null>
  /** Null when the revision is not cached. */
  sharedReference: (distributionId: string, revision: number) => Promise<SharedReference | null>
  /** A copy of a shared template with the design that was sent. Null when that is what it has. */
  asSent: (project: Project) => Promise<string | null>
}

/** All that the guards ask of the cloud. */
export interface GuardedCloud {
  printerFacts: () => Promise<PrinterFacts>
  /** Null beside the demonstration backend. */
  liveClient: CloudContentAuthority | null
}

export const NO_SESSION: PrinterFacts = {
  identity: 'none',
  roleFacts: null,
  userCacheRoot: null,
  cloudRoot: null,
}

const UNRESTRICTED: PrinterPolicy = { isPrinterMode: false, canEditQty: true, canExport: true }

/** A print is not held up by files that cannot be read. */
const NO_RIGHTS = { version: 0, codes: ['print.print' as const] }

/** The policy of whoever works here now. */
export function createCurrentPolicy(
  cloud: () => Promise<GuardedCloud>,
  log: Pick<LogService, 'warn' | 'error'>,
) {
  /** The facts as last read. */
  let knownFacts = NO_SESSION

  /**
   * While they cannot be read, nobody holds a right to cloud content or reaches the cloud's folder.
   * The user's own projects do not depend on them.
   */
  async function currentFacts(): Promise<PrinterFacts> {
    try {
      const { printerFacts } = await cloud()
      return (knownFacts = await printerFacts())
    } catch (error) {
      log.error('读取专业版会话失败，云端资料按没有权限处理', error)
      return { ...knownFacts, userCacheRoot: null, permissions: NO_RIGHTS }
    }
  }

  const currentPolicy = async () => policyFor(await currentFacts())

  async function policyOfCopy(copy: PrintJobHome['cloud']): Promise<PrinterPolicy> {
    const facts = await currentFacts()
    try {
      const content = copy && (await (await cloud()).liveClient?.contentState(markerOfCopy(copy)))
      return policyFor(facts, content ?? null)
    } catch (error) {
      log.warn('读取正在打印的云端内容失败', error)
      return policyFor(facts, null)
    }
  }

  return {
    currentFacts,
    currentPolicy,

    /** Called with every project that the page opens, after the file service has found it sound. */
    noteOpenedContent(project: unknown): void {
      cloud()
        .then(({ liveClient }) => liveClient?.noteOpened(markerOfProject(project)))
        .catch((error: unknown) => log.warn('记录当前打开的云端内容失败', error))
    },

    /**
     * What the page gets in the place of a project's own text, or null: the guards would refuse to
     * save another design than the one that was sent.
     */
    async textAsSent(project: Project): Promise<string | null> {
      try {
        return (await (await cloud()).liveClient?.asSent(project)) ?? null
      } catch (error) {
        log.warn('核对共享模板原稿失败', error)
        return null
      }
    },

    /**
     * The text that refuses a print, or null. A job is judged by the copy that it prints, whatever
     * has been opened since; what belongs to no job, by what is open. Facts that cannot be read hold
     * up no print.
     */
    async printBlockedReason(job: PrintJobHome | null): Promise<string | null> {
      const { block, content } = await (job ? policyOfCopy(job.cloud) : currentPolicy())
      if (!block) return null
      log.warn('当前内容不允许打印，打印请求已拒绝', { block })
      if (block === 'revoked')
        return cloudTaskPrintBlocked(block) + scene.cloud.taskBanner.revokedNote
      return content?.kind === 'task'
        ? cloudTaskPrintBlocked(block)
        : cloudSharedTemplatePrintBlocked(block)
    },
  }
}

/** Whatever is open. */
export function derivePrinterPolicy(facts: PrinterFacts): PrinterPolicy {
  if (facts.roleFacts?.role !== 'printer') return UNRESTRICTED
  const codes = codesOf(facts) ?? []
  return {
    isPrinterMode: true,
    canEditQty: codes.includes('print.edit_qty'),
    canExport: codes.includes('print.export'),
  }
}

/** Open cloud content means printer mode, for an administrator too. */
export function policyFor(facts: PrinterFacts, content = facts.content): PrinterPolicy {
  if (!content) return derivePrinterPolicy(facts)
  const codes = codesOf(facts)
  const holds = (code: PermissionCode) => codes?.includes(code) ?? false
  const block = blockOf(content) ?? (codes && !holds('print.print') ? 'permission' : null)
  const limits =
    content.kind === 'shared'
      ? content.limits
      : { allowQtyEdit: true, allowCellEdit: false, allowExport: true }
  const { revision } = content
  return {
    isPrinterMode: true,
    canEditQty: holds('print.edit_qty') && limits.allowQtyEdit,
    canEditCells: holds('print.edit_cells') && limits.allowCellEdit,
    canExport: holds('print.export') && limits.allowExport,
    canPrint: block === null,
    content:
      content.kind === 'task'
        ? { kind: 'task', taskId: content.taskId, revision }
        : { kind: 'shared', distributionId: content.distributionId, revision },
    block,
  }
}

function blockOf(content: CloudContentState): PrintBlock | null {
  if (content.kind === 'task' && content.revoked) return 'revoked'
  if (content.removed) return 'removed'
  return content.kind === 'shared' && content.status === 'disabled' ? 'disabled' : null
}

function codesOf({ permissions, roleFacts }: PrinterFacts): readonly PermissionCode[] | null {
  return permissions?.codes ?? (roleFacts && legacyPermissionCodes(roleFacts))
}

/** The permissions of an account whose service sends no list. */
function legacyPermissionCodes({
  role,
  printPoint,
}: NonNullable<PrinterFacts['roleFacts']>): readonly PermissionCode[] {
  if (role === 'admin') return PERMISSION_CODES
  if (role === 'designer')
    return [...BUILTIN_PRESET_CODES.designer, 'tasks.publish', 'tasks.modify', 'tasks.assign']
  const codes: PermissionCode[] = ['print.open_assigned', 'print.print']
  if (printPoint?.allowQtyEdit) codes.push('print.edit_qty')
  if (printPoint?.allowExport) codes.push('print.export')
  return codes
}
