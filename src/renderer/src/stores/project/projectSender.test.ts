import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { parseProject, serializeProject } from '@/core/document/parseProject'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { seededRandom } from '@/testing/seededRandom'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useProjectStore } from './projectStore'
import { fileWith, openProjectPage } from './testing/openProjectPage'

const STEPS = 250

it('files and backups hold each print record as the page has it, whatever it was spared to send', async () => {
  const { page } = await openProjectPage()
  const [own, other, copy] = ['own.bvkp', 'other.bvkp', 'copy.bvkp']
  const { below, pick } = seededRandom(20261227)
  const records = () => JSON.parse(JSON.stringify(useProjectStore().printLogs))
  const open = (name: string) => useProjectStore().openProject(page.path(name))
  // Records may share an id: two programs have booked into one file.
  const print = () =>
    usePrintLogStore().append(loggedJob({ id: `${below(4)}`, submittedPieces: below(99) }))

  async function loadPage() {
    useProjectStore().dispose()
    setActivePinia(createPinia())
    await useProjectStore().initialize()
    return open(own)
  }

  async function save(name = own) {
    const project = useProjectStore()
    const expected = records()
    expect(await (name === own ? project.save() : project.saveAs())).toBe(true)
    const text = await page.text(name)
    expect(text).toBe(serializeProject(parseProject(text).project))
    expect(JSON.parse(text).printLogs).toEqual(expected)
  }

  const steps: (() => unknown)[] = [
    save,
    print,
    print,
    () => useSheetStore().setCell(0, 0, `${below(99)}`),
    () => useSheetStore().insertColumns(0, 1),
    () => useSheetStore().undo(),
    () => usePrintLogStore().updateScanCheck(`${below(4)}`, scanCheck(below(9))),
    () => page.during('file:writeIfDigest', print),
    () => api.file.readWithDigest(page.path(other)),
    () => open(other).then(() => open(own)),
    loadPage,
    async () => {
      page.choose(page.path(copy))
      await save(copy)
      await open(own)
    },
    async () => {
      if (!(await useProjectStore().autosaveNow())) return
      const backup = await api.autosave.read(page.path(own))
      expect(backup.ok && JSON.parse(backup.data).printLogs).toEqual(records())
    },
  ]

  page.press('保存')
  await page.put(own, fileWith('1'))
  await page.put(other, fileWith('2', { printLogs: [loggedJob(), loggedJob()] }))
  await loadPage()
  for (let step = 0; step < STEPS; step++) await pick(steps)?.()
  expect(records().length).toBeGreaterThan(9)
}, 60_000)

const scanCheck = (passedPieces: number) => ({
  checkedPieces: 9,
  passedPieces,
  lastCheckedAt: '2026-10-11T23:30:00.000Z',
  failures: [],
})
