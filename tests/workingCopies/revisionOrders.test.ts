import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { now } from '@/core/identifiers'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { useSharedTemplates } from '@/stores/cloud/sharedTemplates'
import { createPrintSource } from '@/stores/print/createPrintSource'
import { prepareDirectJob } from '@/stores/print/directJobBooking'
import { useJournalBooking } from '@/stores/print/journalBooking'
import { useUnbookedJobs } from '@/stores/print/unbookedJobs'
import { openProjectPage } from '@/stores/project/testing/openProjectPage'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { signIn, syncFully } from '../cloud/cloudSteps'
import { useSignedInClient } from '../cloud/useClient'
import { clientOffice } from './clientOffice'
import { followOrder, type Factory } from './randomOrder'

vi.setConfig({ testTimeout: 3_600_000 })

// For the second brand: VELMORA_BRAND=norlune ORDERS=100 npx vitest run THIS_FILE
const ORDERS = Number(process.env.ORDERS ?? 2)
const FIRST_SEED = Number(process.env.SEED ?? 1)

it.each([
  { kind: 'task', qtyMode: 'dataset' },
  { kind: 'task', qtyMode: 'blank' },
  { kind: 'shared', qtyMode: 'dataset' },
  { kind: 'shared', qtyMode: 'blank' },
] as const)(
  'each revision is a new sheet, and the copies before it stay ($kind, $qtyMode)',
  async (way) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const factory = await openFactory(cloud.url)
    await signIn(api.cloud, cloud, 'brenvik-print')
    for (let seed = FIRST_SEED; seed < FIRST_SEED + ORDERS; seed++) {
      const openOffice = clientOffice(office)
      await followOrder({ openOffice, client: office, factory }, { ...way, seed, steps: 25 })
    }
  },
)

/** The stores of a page with the real main process behind them. Only the printer is missing. */
async function openFactory(url: string): Promise<Factory> {
  vi.stubEnv('VELMORA_CLOUD_URL', url)
  onTestFinished(() => void vi.unstubAllEnvs())
  const { page, project, sheet } = await openProjectPage()
  page.settings.set('preferences.autoClearQtyAfterPrint', true)
  page.press('不保存')
  // The last claim of the journal must not outlive the page.
  onTestFinished(useUnbookedJobs().booked)
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(useJournalBooking)
  await Promise.all([useSettingsStore().load(), project.initialize()])

  return {
    dataFolder: page.path('..'),
    sync: () => syncFully(api.cloud),
    async open({ kind, id }) {
      const opening = kind === 'task' ? project.openCloudTask(id) : useSharedTemplates().open(id)
      expect(await opening).toMatchObject({ ok: true })
    },
    async leaveWithoutSaving() {
      // What was printed before is being saved behind the opening.
      await expect.poll(() => project.busy).toBe(false)
      expect(await project.newProject()).toBe(true)
    },
    async save() {
      expect(!project.isDirty || (await project.save())).toBe(true)
    },
    async switchOver({ kind, id }, revision) {
      await project.save()
      const opening =
        kind === 'task'
          ? project.openCloudTask(id, revision)
          : project.switchSharedTemplateToLatest()
      expect(await opening).toMatchObject({ ok: true })
    },
    tick: async (row, isTicked) => void sheet.setRowChecked(row, isTicked),
    type: async (row, quantity) => void sheet.setCell(row, 2, `${quantity}`),
    async print(pieces, planned) {
      const template = useTemplateStore().activeTemplate!
      const source = createPrintSource({ template, label: project.label, selection: null }, 'TSC')
      const { opening, book } = prepareDirectJob(source, template)
      const serial = fixJobSerial({}, new Date())
      await api.print.beginJob({ ...opening, serial })
      const submittedPieces = pieces ?? planned
      const status = submittedPieces === planned ? 'completed' : 'stopped'
      const end = { status, finishedAt: now(), submittedPieces } as const
      await api.print.endJob(opening.jobId, end)
      book({ ...opening, serial, ...end })
      return opening.rows
        .flatMap(({ plannedPieces }, row) =>
          Array<string>(plannedPieces).fill(source.rows[row]?.cells[1] ?? ''),
        )
        .slice(0, submittedPieces)
    },
    async state() {
      const { cloudSource } = project
      const revision = cloudSource && 'revision' in cloudSource ? cloudSource.revision : 0
      return { project: project.snapshot(), revision }
    },
    switchesByItself: false,
    clearsQuantities: true,
  }
}
