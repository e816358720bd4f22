import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { scene } from '@/config/scene'
import { jobResult } from '@bridge/testing/jobResult'
import { orderProject } from '@/testing/orderProject'
import { openPage } from '@main/services/testing/openPage'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { bookJob } from './bookJob'
import { useJournalBooking } from './journalBooking'
import { useUnbookedJobs } from './unbookedJobs'

const order = orderProject([
  ['羽绒服', 'SKU-1001', '12'],
  ['长裤', 'SKU-1003', '3'],
])
const { finishedAt } = jobResult
const sent = { status: 'completed', finishedAt, submittedPieces: 15 } as const

let page: Awaited<ReturnType<typeof openPage>>
let project: ReturnType<typeof useProjectStore>
let leave: () => void

beforeEach(async () => {
  page = await openPage()
  await page.put('order.bvkp', JSON.stringify(order))
  await page.put('other.bvkp', JSON.stringify(orderProject([])))
  await startPage()
  await useSettingsStore().setAutoClearQtyAfterPrint(true)
  await open('order.bvkp')
  return () => {
    leave()
    page.end()
  }
})

async function startPage() {
  const [pinia, scope] = [createPinia(), effectScope(true)]
  setActivePinia(pinia)
  project = useProjectStore()
  leave = () => {
    scope.stop()
    project.dispose()
    disposePinia(pinia)
  }
  await Promise.all([project.initialize(), useSettingsStore().load()])
  scope.run(useJournalBooking)
}

async function open(name: string): Promise<void> {
  await project.openProject(page.path(name))
  await nextTick()
  await useUnbookedJobs().booked()
}

/** All that the sheet asks for. */
async function begin() {
  const rows = order.sheet.rows.map(({ id, cells }) => {
    const quantity = cells[2] ?? ''
    return { rowId: id, qtyCellAtStart: quantity, plannedPieces: Number(quantity) }
  })
  const { loadId } = project
  const job = { ...jobResult, loadId, qtyColumnKey: 'C', rows, plannedPieces: 15 }
  await api.print.beginJob(job)
  return job
}

async function print() {
  const job = await begin()
  await api.print.endJob(job.jobId, sent)
  bookJob({ ...job, ...sent }, 'direct')
}

it('a close names the printed labels that only a save enters into the file', async () => {
  await print()
  await project.requestClose()
  await project.save()
  useSheetStore().setCell(0, 0, '大衣')
  await project.requestClose()
  const detail = '有 15 张已经打印，还没有记入工程。不保存，下次打开会当成没有打过。'
  expect(page.questions).toEqual([`${scene.closeQuestion} ${detail}`, scene.closeQuestion])
})

it.each([
  {
    name: 'was left without a save',
    isBooked: false,
    async until() {
      await print()
      page.press('不保存')
    },
  },
  {
    name: 'gave way to a version of the disk',
    isBooked: false,
    async until() {
      await print()
      await page.put('order.bvkp', JSON.stringify(order, null, 1))
      await project.reloadDiskChange()
    },
  },
  {
    name: 'was cut off by a crash',
    isBooked: true,
    async until() {
      await print()
      leave()
      page.crash()
      await startPage()
    },
  },
  {
    name: 'was closed before its job ended',
    isBooked: true,
    async until() {
      const { jobId } = await begin()
      await open('other.bvkp')
      await api.print.endJob(jobId, sent)
    },
  },
])('a project that $name opens with its jobs booked: $isBooked', async ({ until, isBooked }) => {
  await until()
  await open('order.bvkp')
  const quantities = useSheetStore().rows.map(({ cells }) => cells[2])
  expect([quantities, project.printLogs.length, project.isDirty]).toEqual(
    isBooked ? [['0', '0'], 1, true] : [['12', '3'], 0, false],
  )
})
