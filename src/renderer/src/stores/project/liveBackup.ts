import { toRaw } from 'vue'
import { basedOn } from '@/core/document/backupBase'
import type { Template } from '@/core/document/records'
import { deltaSince, type SentWork } from '@/core/document/workDelta'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { Changes } from './changes'
import type { DiskState } from './diskState'
import type { ProjectDocument } from './projectDocument'
import { logFailure } from './projectLog'
import type { ProjectSender } from './projectSender'

export interface LiveBackupServices {
  readonly document: ProjectDocument
  readonly changes: Changes
  readonly sender: ProjectSender
  readonly disk: Pick<DiskState, 'baseline'>
}

const never = () => false

/**
 * The browser may end while the user works, and take the page along: what the last backup lacks, the
 * main process keeps.
 */
export function createLiveBackup({ document, changes, sender, disk }: LiveBackupServices) {
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  let sent: (SentWork<StoredRow> & { templates: readonly Template[] }) | null = null
  /** Whether the main process has it all. */
  let isKept = never
  let flight: Promise<void> | null = null

  async function send(): Promise<void> {
    const isUnchanged = changes.unchanged()
    const outline = basedOn(disk.baseline.value, document.outline())
    const work = { rows: [...toRaw(sheet.rows)], templates: toRaw(templates.templates) }
    const nextSent = { id: crypto.randomUUID(), ...work }
    const { rows, ...delta } = deltaSince(nextSent, sent)
    const project = { ...outline, ...delta, sheet: { ...outline.sheet, rows } }
    const path = document.filePath.value
    const answer = await sender.send(project, (text) => api.autosave.updateLive(path, text))
    if (answer.ok || !sent) isKept = isUnchanged
    // Refused, all of it goes with the next try.
    sent = answer.ok ? nextSent : null
  }

  return {
    /** Costs what was changed, however long the sheet. */
    update(): void {
      if (isKept()) return
      flight ??= send()
        .catch((error: unknown) => logFailure('交出修改', error))
        .finally(() => (flight = null))
    },
    /** Work on its way must not arrive behind the end of its backup. */
    async settled() {
      await flight
    },
    /** The main process has a backup in the place of what it kept. */
    startOver: () => void (isKept = never),
  }
}
