/*
 * Lists shared templates, opens them and supplies what a saved copy is compared with. Listing
 * joins the last synced state with the cached revisions; opening finds a package, prepares its
 * working copy, and then records it as the open content. References for comparison are computed
 * once per account, distribution and revision, and kept in memory. Most work goes through perform,
 * which turns thrown errors into results.
 */
import { letterColumns } from '@/core/document/letterColumns'
import type { Project } from '@/core/document/records'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { OpenedSharedTemplate, SharedTemplateItem } from '@bridge/cloud/contentRecords'
import type { SharedTemplateSummary } from '@contract/index'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { DistributionPackageValidationError } from '../caches/distributionProject'
import { markerOfProject } from '../guards/contentMarker'
import { projectFingerprint, type SharedReference } from '../guards/projectFingerprint'
import { CloudRequestError } from '../http/cloudRequestError'
import { isSharedUnseen, markSharedOpened } from '../sync/syncFile'
import { assertMayOpenAssigned, findRevision } from './cachedRevision'
import type { ClientContext } from './cloudClientDeps'
import { perform } from './operations'
import { buildSharedProject, sentRevision } from './sentRevision'
import { withSentDesign, workingCopyOf } from './sharedCopies'

/** The receiving side of distributions. It works offline, from the last sync and the cache. */
export function createSharedTemplates(context: ClientContext) {
  const { kept, log } = context
  /** A revision never changes, and every save of a working copy asks. */
  const references = new Map<string, Promise<SharedReference | null>>()

  // Null means that there is no reference at present: nobody is signed in, the package could not
  // be had, or computing failed.
  async function sharedReference(
    distributionId: string,
    revision: number,
  ): Promise<SharedReference | null> {
    const runtime = kept.currentRuntime()
    if (!runtime) return null
    // The account is part of the key because the project is built from that account's files and
    // for its user.
    const key = `${runtime.accountKey}:${distributionId}:v${revision}`
    const computing =
      references.get(key) ??
      computeSharedReference(runtime, distributionId, revision).catch((error: unknown) => {
        log.warn('计算共享模板原始指纹失败', {
          distributionId,
          revision,
          error,
        })
        return null
      })
    // The promise is stored before it is awaited, so saves that come at the same time share one
    // computation.
    references.set(key, computing)
    const reference = await computing
    // A null may be due to a missing connection, so it is forgotten and the next call tries again.
    if (!reference) references.delete(key)
    return reference
  }

  /** From the cache alone: an opening must not wait for a line. */
  async function asSent(project: Project): Promise<string | null> {
    const runtime = kept.currentRuntime()
    const marker = markerOfProject(project)
    // A project that is no shared template, or whose marker names no revision, has nothing to be
    // compared with.
    if (!runtime || marker?.kind !== 'shared' || marker.revision === null) return null
    const { distributionId, revision } = marker
    const cached = await runtime.files.sharedCache.readPackage(distributionId, revision)
    const sent = cached && (await buildSharedProject(runtime, cached))
    // Null also when the design already agrees; text comes back when the sent design had to be put
    // in.
    return sent && withSentDesign(project, sent)
  }

  return {
    sharedReference,
    asSent,
    listShared: () => perform(context, '读取共享模板列表', () => listShared(kept.currentRuntime())),
    async openShared(
      distributionId: string,
      revision?: number,
    ): Promise<CloudResult<OpenedSharedTemplate>> {
      const opened = await perform(context, '打开共享模板', () =>
        openShared(context, distributionId, revision),
      )
      if (!opened.ok) return opened
      // Two refusals come back as plain codes, which perform has wrapped as successes; here they
      // become failures.
      return typeof opened.value === 'string' ? fail(opened.value) : ok(opened.value)
    },
  }
}

async function listShared(runtime: AccountRuntime | undefined): Promise<SharedTemplateItem[]> {
  if (!runtime) return []
  const synced = await runtime.files.store.snapshot()
  return Promise.all(
    synced.distributions.map(async (summary) => {
      // With summary revision 4 and cached revisions 2 and 3, latestCached is false, though the
      // older ones are listed.
      const cachedRevisions = await runtime.files.sharedCache.cachedRevisions(summary.id)
      return {
        ...summary,
        publisherName: runtime.session.team.name,
        cachedRevisions,
        latestCached: cachedRevisions.includes(summary.revision),
        unseen: isSharedUnseen(synced, summary),
        lastOpenedRevision: synced.sharedLocal[summary.id]?.lastOpenedRevision ?? null,
      }
    }),
  )
}

async function openShared(
  context: ClientContext,
  distributionId: string,
  wanted?: number,
): Promise<OpenedSharedTemplate | 'SHARED_TEMPLATE_REMOVED' | 'PACKAGE_INVALID'> {
  const { kept, content, log, emitState } = context
  const runtime = kept.requireCurrent()
  const { store } = runtime.files
  const synced = await store.snapshot()
  const summary = synced.distributions.find(({ id }) => id === distributionId)
  // Asked after the list, so a distribution that is in both still opens. The removed ones get a
  // code of their own, the unknown ones NOT_FOUND.
  if (!summary && Object.hasOwn(synced.sharedRemoved, distributionId)) {
    return 'SHARED_TEMPLATE_REMOVED'
  }
  if (!summary) throw new CloudRequestError('NOT_FOUND')
  await assertMayOpenAssigned(runtime)

  const cached = await findShared(runtime, summary, wanted)
  const { manifest, templateText, datasetText, workingCopyPath } = cached
  // Taken from the package found, not from the number asked for: everything below must name what
  // is really opened.
  const { revision } = manifest
  const workingCopyText = await workingCopyOf(runtime, cached).catch((error: unknown) => {
    // Just an invalid package becomes a code; a missing file, for one, goes on to perform as
    // CACHE_MISSING.
    if (!(error instanceof DistributionPackageValidationError)) throw error
    log.warn('共享模板包无效', { distributionId, revision, message: error.message })
    return null
  })
  if (workingCopyText === null) return 'PACKAGE_INVALID'
  // Failing to note the opening is logged and does not stop it.
  await store
    .update((file) => markSharedOpened(file, summary, revision))
    .catch((error: unknown) => log.warn('记录共享模板打开时间失败', error))
  // From here on countPrinted counts for this template. It comes after the checks, so a refused
  // opening leaves the former content in place.
  content.set(runtime, { kind: 'shared', distributionId, revision })
  // It no longer counts as unseen, even if it was open already.
  emitState()
  const { status, limits, revision: latestRevision } = summary
  // Revision 3 opened while the summary says 5 gives isLatest false and latestRevision 5.
  const access = { status, limits, isLatest: revision === latestRevision, latestRevision }
  return { manifest, templateText, datasetText, workingCopyPath, workingCopyText, access }
}

/** What is cached of a disabled one still opens, to be looked at. */
async function findShared(
  { files, engine, needsLogin }: AccountRuntime,
  summary: SharedTemplateSummary,
  wanted?: number,
) {
  const { id, status } = summary
  const target = wanted ?? summary.revision
  // With 5 as the latest known revision, asking for 6 is refused before cache or service is tried.
  if (target > summary.revision) throw new CloudRequestError('NOT_FOUND')
  try {
    return await findRevision({
      target,
      // Takes the revision as a parameter, since other cached ones may be tried when none was
      // asked for; the download is for the target alone.
      read: (revision) => files.sharedCache.readPackage(id, revision),
      download:
        needsLogin || status !== 'active'
          ? null
          : () => engine.downloads.ensureSharedCached(id, target),
      cachedRevisions: wanted === undefined ? () => files.sharedCache.cachedRevisions(id) : null,
    })
  } catch (error) {
    // For a disabled distribution the real reason replaces whatever the search reported; errors of
    // other kinds pass unchanged.
    throw status === 'disabled' && error instanceof CloudRequestError
      ? new CloudRequestError('DISTRIBUTION_DISABLED')
      : error
  }
}

/**
 * Built afresh: what was saved in the working copy must never become the measure. A damaged package
 * is fetched again, or nothing could be saved.
 */
async function computeSharedReference(
  runtime: AccountRuntime,
  distributionId: string,
  revision: number,
): Promise<SharedReference | null> {
  const built = await sentRevision(runtime, distributionId, revision)
  if (!built) return null
  // Working copies are saved with lettered columns, so the measure needs the same names. The
  // quantity column is read after this step for the same reason.
  const project = letterColumns(built)
  const { qtyColumnKey } = project.printConfig
  const fingerprint = projectFingerprint(project, qtyColumnKey)
  return fingerprint && { ...fingerprint, qtyColumnKey }
}
