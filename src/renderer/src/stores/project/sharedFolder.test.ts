import { createPinia, setActivePinia, type Pinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scene } from '@/config/scene'
import { seededRandom } from '@/testing/seededRandom'
import { openPage } from '@main/services/testing/openPage'
import { useSheetStore } from '../sheet/sheetStore'
import { sheetOf } from '../sheet/testing/openSheet'
import { useProjectStore } from './projectStore'
import { fileWith } from './testing/openProjectPage'

const STEPS = 60
const MINUTE_MS = 60_000
const CLOCKS_APART_MS = 10 * MINUTE_MS

interface Run {
  readonly page: Awaited<ReturnType<typeof openPage>>
  readonly api: unknown
  readonly pinia: Pinia
  readonly project: ReturnType<typeof useProjectStore>
}

/** At a computer of their own, filling one column of the common sheet with ever higher numbers. */
interface Person {
  readonly column: number
  readonly clockMs: number
  readonly intervalMs: number
  dataFolder?: string
  run: Run | null
  /** Typed last; a crash may take it before it is safe. */
  typed: string
  /** In the file or in a backup, and not declined. */
  safe: string
}

it.each([1, 8, 9])('what two people have in one folder only they can lose (%i)', async (seed) => {
  const { below, pick } = seededRandom(seed)
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const ends: (() => void)[] = []
  onTestFinished(() => {
    people.forEach(leave)
    for (const end of ends) end()
    vi.useRealTimers()
  })
  let nowMs = Date.now()
  let count = 0
  const people = [0, 1].map((column): Person => {
    const intervalMs = (1 + below(30)) * MINUTE_MS
    const clockMs = column * CLOCKS_APART_MS
    return { column, clockMs, intervalMs, run: null, typed: '0', safe: '0' }
  })
  const office = await openPage()
  ends.push(office.end)
  await office.put('a.bvkp', fileWith('', { sheet: sheetOf(['甲', '乙'], [['0', '0']]) }))

  const onScreen = ({ column }: Person) => useSheetStore().rows[0]?.cells[column] ?? ''
  const inFile = async ({ column }: Person): Promise<string> =>
    JSON.parse(await office.text('a.bvkp')).sheet.rows[0].cells[column]

  /** What happens next happens at this computer. */
  function sitDown({ clockMs, run }: Person, timeMs = nowMs): void {
    vi.setSystemTime(timeMs + clockMs)
    if (!run) return
    Object.defineProperty(globalThis, 'api', { value: run.api, configurable: true })
    setActivePinia(run.pinia)
  }

  async function start(person: Person): Promise<void> {
    const page = await openPage(person.dataFolder)
    if (!person.dataFolder) ends.push(page.end)
    person.dataFolder = page.dataFolder
    const pinia = createPinia()
    setActivePinia(pinia)
    const project = useProjectStore()
    person.run = { page, api, pinia, project }
    page.settings.set('preferences.autosaveIntervalMs', person.intervalMs)
    page.openRequests.queueAssociatedOpenRequest({
      path: office.path('a.bvkp'),
      startEmpty: false,
    })
    const isDeclining = below(3) === 0
    page.press(isDeclining ? scene.abandon : scene.recover)
    await project.initialize()
    if (isDeclining && page.questions.includes(scene.recoveryQuestion)) {
      person.safe = await inFile(person)
    }
    // A colleague may have saved more of it.
    const found = Math.max(Number(onScreen(person)), Number(await inFile(person)))
    expect(found).toBeGreaterThanOrEqual(Number(person.safe))
    person.typed = onScreen(person)
  }

  async function save(person: Person, { project }: Run): Promise<void> {
    if (!project.isDirty) return
    if (await project.save()) person.safe = person.typed
    else {
      expect(project.diskConflict).toBe('changed')
      await project.resolveDiskConflict('reload')
      person.typed = onScreen(person)
      person.safe = await inFile(person)
    }
  }

  async function backUp(person: Person, { project }: Run): Promise<void> {
    if (await project.autosaveNow()) person.safe = person.typed
  }

  async function close(person: Person, { page, project }: Run): Promise<void> {
    page.press(scene.discard)
    const isDirty = project.isDirty
    expect(await project.requestClose()).toBe(true)
    if (isDirty) person.safe = await inFile(person)
    leave(person)
  }

  function leave(person: Person): void {
    person.run?.project.dispose()
    person.run = null
  }

  function edit(person: Person): void {
    person.typed = String(++count)
    useSheetStore().setCell(0, person.column, person.typed)
  }

  /** Of the backups that come meanwhile, only the last one of each person counts. */
  async function passTime(minutes: number): Promise<void> {
    const until = nowMs + minutes * MINUTE_MS
    for (const person of people) {
      const lastMs = until - (until % person.intervalMs)
      if (!person.run || lastMs <= nowMs) continue
      sitDown(person, lastMs)
      await backUp(person, person.run)
    }
    nowMs = until
  }

  for (let step = 0; step < STEPS; step++) {
    await passTime(below(40))
    const person = pick(people)
    if (!person) continue
    sitDown(person)
    if (!person.run) await start(person)
    else await pick([edit, edit, edit, save, close, leave] as const)(person, person.run)
  }
})
