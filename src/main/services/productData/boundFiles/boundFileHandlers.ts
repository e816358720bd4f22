/*
 * Updates a bound file in two steps, planning and writing. The plan request reads the file, works
 * out the new text from the product snapshot and keeps both texts here, while the page gets only
 * the remaining fields and a digest. The changes are fetched piece by piece, and the write request
 * names just the path. There is one plan at a time, and a write uses it up.
 */
import { now } from '@/core/identifiers'
import { inPieces, type BoundFileChanges } from '@/core/productData/boundFileChanges'
import type { BoundFileRequest, BoundFileUpdate } from '@/core/productData/boundFileText'
import { sha256Of } from '../../files/digest'
import { FileServiceError } from '../../files/fileErrors'
import type { FileRequests } from '../../files/fileRequests'
import { assertPath, assertText } from '../../files/paths'
import { documentToWrite } from '../../files/projectText'
import type { DataSourceService } from '../dataSourceService'

export type UpdateBoundFile = (request: BoundFileRequest) => Promise<BoundFileUpdate>

interface BoundFileServices extends Omit<FileRequests, 'forMainOrPreview'> {
  readonly updateBoundFile: UpdateBoundFile
  readonly getDataSourceService: () => Promise<DataSourceService>
}

interface PlannedText {
  readonly path: string
  /** The file must still hold it. */
  readonly present: string
  readonly next: string
}

/** The page decides when a bound file may change; the texts stay here, as they would stop it. */
export function registerBoundFileHandlers({
  registry,
  files,
  guards,
  forMain,
  updateBoundFile,
  getDataSourceService,
}: BoundFileServices): void {
  let planned: PlannedText | null = null
  let changes: readonly BoundFileChanges[] = []

  registry.handle(
    'dataSource:planBoundFile',
    forMain(async (path, supplier, isOpen) => {
      // Cleared before anything can fail, so that a refused or fruitless planning leaves no older
      // plan to be written.
      planned = null
      changes = []
      assertPath(path)
      if (supplier !== null) assertText(supplier)
      await guards.assertReadAllowed(path, 'file:read')
      const { content, sha256, project } = await files.read(path)
      // This guard needs the project, which is known only after the file has been read.
      await guards.assertContentAllowed(project, 'file:read')
      const snapshot = await (await getDataSourceService()).wholeSnapshot()
      if (!snapshot) return { kind: 'deferred' } as const
      const update = await updateBoundFile({
        content,
        supplier,
        now: now(),
        isOpen: isOpen === true,
        ...snapshot,
      })
      if (update.kind !== 'write') return update
      // Takes the text and the changes out of the answer; what is left in plan goes to the page.
      const { text, changes: changed, ...plan } = update
      planned = { path, present: content, next: text }
      changes = changed ? inPieces(changed) : []
      return { ...plan, sha256 }
    }),
  )

  // Pieces count from 0; an index past the last one, or one that is no number, answers null.
  registry.handle(
    'dataSource:plannedChanges',
    forMain(async (piece) => changes[Number(piece)] ?? null),
  )

  registry.handle(
    'dataSource:writeBoundFile',
    forMain(async (path, mayTakeBack) => {
      assertPath(path)
      // Refuses a path other than the planned one, and also a second write from the same plan.
      if (planned?.path !== path) throw new FileServiceError('INVALID_ARGUMENT')
      const { present, next } = planned
      // Dropped before the first await, so a second request that arrives during the write finds no
      // plan.
      planned = null
      changes = []
      const document = documentToWrite(next)
      await guards.assertWriteAllowed(path, document)
      const isWritten = await files.writeIfUnchanged(path, document, present)
      // The texts change places: after A was replaced by B, the new plan expects B and writes A.
      // If the file had changed meanwhile, nothing is kept and the answer is null.
      if (isWritten && mayTakeBack === true) planned = { path, present: next, next: present }
      return isWritten ? sha256Of(next) : null
    }),
  )
}
