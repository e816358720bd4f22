import { toRaw } from 'vue'
import { basedOn } from '@/core/document/backupBase'
import type { Template } from '@/core/document/records'
import { deltaSince, type SentWork } from '@/core/document/workDelta'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { withTypedText, type TypedText } from '@/core/typedText'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import type { Changes } from './changes'
import type { DiskState } from './diskState'
import type { ProjectDocument } from './projectDocument'
import { logFailure } from './projectLog'
import type { ProjectSender } from './projectSender'
import type { RecentFiles } from './recentFiles'

interface LiveBackupServices {
  readonly document: ProjectDocument
  readonly changes: Changes
  readonly sender: ProjectSender
  readonly disk: Pick<DiskState, 'baseline'>
  readonly recent: Pick<RecentFiles, 'trial'>
}

interface Kept {
  readonly isUnchanged: () => boolean
  readonly typed: string
}

/**
 * The browser may end while the user types, and take the page along: what the last backup lacks, the
 * main process keeps.
 */
export function createLiveBackup({ document, changes, sender, disk, recent }: LiveBackupServices) {
  const activity = useActivityStore()
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  let sent: (SentWork<StoredRow> & { templates: readonly Template[] }) | null = null
  /** Null: nothing. */
  let kept: Kept | null = null
  let flight: Promise<void> | null = null

  async function send(texts: readonly TypedText[]): Promise<void> {
    // The next start then offers it, with its file. First of all, for there may be no later.
    if (!kept) void recent.trial.end()
    const next = { typed: JSON.stringify(texts), isUnchanged: changes.unchanged() }
    const outline = basedOn(disk.baseline.value, document.outline())
    const { columns, ...work } = texts.reduce(withTypedText, {
      columns: outline.sheet.columns,
      rows: [...toRaw(sheet.rows)],
      templates: toRaw(templates.templates),
    })
    const nextSent = { id: crypto.randomUUID(), ...work }
    const { rows, ...delta } = deltaSince(nextSent, sent)
    const project = { ...outline, ...delta, sheet: { ...outline.sheet, columns, rows } }
    const path = document.filePath.value
    const answer = await sender.send(project, (text) => api.autosave.updateLive(path, text))
    if (answer.ok || !sent) kept = next
    // Refused, all of it goes with the next try.
    sent = answer.ok ? nextSent : null
  }

  async function catchUp(isBackedUp: boolean): Promise<void> {
    const texts = activity.typedTexts()
    if (!isBackedUp || texts.length > 0) {
      const isKept = kept?.isUnchanged() && kept.typed === JSON.stringify(texts)
      if (!isKept) await send(texts)
    } else if (kept) {
      // Typed, and given up.
      await api.autosave.updateLive(document.filePath.value, null)
      kept = null
    }
  }

  return {
    /** Costs what was changed, however long the sheet. */
    update(isBackedUp: boolean): void {
      flight ??= catchUp(isBackedUp)
        .catch((error: unknown) => logFailure('交出修改', error))
        .finally(() => (flight = null))
    },
    /** Work on its way must not arrive behind the end of its backup. */
    async settled() {
      await flight
    },
    /** The main process has a backup in the place of what it kept. */
    startOver: () => void (kept = null),
  }
}
