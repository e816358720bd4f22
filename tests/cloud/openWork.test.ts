/*
 * Checks what becomes of a typed value when the account or its rights change while work is open,
 * for every pairing of change and kind of work, in two brands. `loadPage` builds a fresh page for
 * each pairing, and `fateIn` opens the work, types, makes the change and tries to save. If that
 * fails, the page crashes and is loaded again, first without the old account and then with it. The
 * fates are plain words, so one comparison shows all kinds at once.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { signIn, syncFully, valueOf } from './cloudSteps'
import { useCloud } from './liveCloud'
import type { StandInCloud } from './standIn/standInCloud'

const DESIGNER = 'brenvik-design'
const PRINTER = 'brenvik-print'
const OTHER = 'ningbo-print'
const TYPED = '77'
const KINDS = ['new', 'local file', 'cell being typed', 'task', 'shared copy']

const switchTo = async (accountKey: string) =>
  void valueOf(await api.cloud.switchIdentity({ kind: 'account', accountKey }))

/** None of them asks: where the page would, it has been told to go on. */
const CHANGES: Record<string, (cloud: StandInCloud, loginName: string) => Promise<unknown>> = {
  login: (cloud) => signIn(api.cloud, cloud, OTHER),
  // Signs in without changing to the account, then changes to it as a step of its own; `login`
  // does both in one.
  switch: async (cloud) => switchTo(await signIn(api.cloud, cloud, OTHER, { activate: false })),
  logout: () => api.cloud.logout(),
  'lost login': async (cloud, loginName) => cloud.revokeLogin(loginName),
  // Changed only on the service, so the page learns of it through the sync that follows.
  role: async ({ logins }, loginName) => (logins.account(loginName).user.role = 'printer'),
  right: async (cloud, loginName) => cloud.changeRights(loginName, { 'print.edit_cells': false }),
  'account disabled': async (cloud, loginName) => cloud.revokeLogin(loginName, 'ACCOUNT_DISABLED'),
  'computer unbound': async (cloud, loginName) => cloud.revokeLogin(loginName, 'DEVICE_UNBOUND'),
}

interface Work {
  loginName: string
  open: () => Promise<unknown>
  type: () => void
}

/** A page of this brand, whose modules choose it when they are loaded. */
async function loadPage(brand: string, cloud: StandInCloud) {
  vi.stubEnv('VELMORA_BRAND', brand)
  vi.stubEnv('VELMORA_CLOUD_URL', cloud.url)
  onTestFinished(() => void vi.unstubAllEnvs())
  // Without this, the imports below would return the modules loaded for an earlier page, with its
  // brand and address. For the same reason they are dynamic and come after the environment is set.
  vi.resetModules()
  const { openProjectPage, fileWith } = await import('@/stores/project/testing/openProjectPage')
  const { createPinia, setActivePinia } = await import('pinia')
  const { useProjectStore } = await import('@/stores/project/projectStore')
  const { useSheetStore } = await import('@/stores/sheet/sheetStore')
  const { useActivityStore } = await import('@/stores/ui/activityStore')
  const { sheetOf } = await import('@/stores/sheet/testing/openSheet')
  const { scene } = await import('@/config/scene')
  const { page, project } = await openProjectPage()
  const fileName = `own.${scene.fileTypes.project.extension}`

  async function openLocal() {
    await page.put(fileName, fileWith('saved'))
    await useProjectStore().openProject(page.path(fileName))
  }
  // Looked up at each call, because the sheet is opened later; without a quantity column the first
  // one is used.
  const column = () => useSheetStore().qtyColumnIndex ?? 0
  const type = () => void useSheetStore().setCell(0, column(), TYPED)
  // Writes nothing yet. The value reaches the sheet only when the open editor is told to finish or
  // to hand over.
  const typeInEditor = () =>
    void useActivityStore().editors.add({ isOpen: () => true, finish: type, handOver: type })
  const works: Record<string, Work> = {
    new: {
      loginName: DESIGNER,
      open: async () => useSheetStore().setSheet(sheetOf(['货号'], [['']])),
      type,
    },
    'local file': { loginName: DESIGNER, open: openLocal, type },
    'cell being typed': { loginName: DESIGNER, open: openLocal, type: typeInEditor },
    task: {
      loginName: PRINTER,
      open: () => useProjectStore().openCloudTask(MOCK_IDS.taskNew),
      type,
    },
    'shared copy': {
      loginName: PRINTER,
      open: () => useProjectStore().openCloudDistribution(MOCK_IDS.distributionNew),
      type,
    },
  }
  const isThere = () => useSheetStore().rows[0]?.cells[column()] === TYPED
  async function save(): Promise<boolean> {
    page.choose(page.path(fileName))
    // Finishes a cell still being typed, so that its value is in the sheet before the save.
    useActivityStore().finishEdit()
    // A save counts only if the typed value is still in the sheet afterwards.
    return (await useProjectStore().save()) && isThere()
  }
  async function loadAgain() {
    // The old store is disposed of before a new Pinia replaces it, and the answer to the restore
    // question is set before `initialize`.
    useProjectStore().dispose()
    page.crash()
    page.press('恢复')
    setActivePinia(createPinia())
    await useProjectStore().initialize()
  }
  /** Left open, it would go on telling the next page's main process of its work. */
  const end = () => useProjectStore().dispose()
  return { project, works, save, loadAgain, isThere, end }
}

const SAVED = 'saved in its place'
const KEPT = 'back with its account'

async function whatBecomesOf(kind: string, change: string, brand: string): Promise<string> {
  const cloud = await useCloud()
  const page = await loadPage(brand, cloud)
  try {
    return await fateIn(page, cloud, kind, change)
  } finally {
    page.end()
  }
}

async function fateIn(
  { project, works, save, loadAgain, isThere }: Awaited<ReturnType<typeof loadPage>>,
  cloud: StandInCloud,
  kind: string,
  change: string,
): Promise<string> {
  await project.initialize()
  const { loginName, open, type } = works[kind]!
  await signIn(api.cloud, cloud, loginName)
  await open()
  type()
  await CHANGES[change]!(cloud, loginName)
  await syncFully(api.cloud)
  if (await save()) return SAVED

  await loadAgain()
  // Looked at before the owner signs in again: work visible here would be open to whoever comes
  // next.
  if (isThere()) return 'left to the next account'
  await signIn(api.cloud, cloud, loginName)
  await open()
  return isThere() ? KEPT : 'lost'
}

describe.each(['brenvik', 'norlune'])('in %s', (brand) => {
  it.each(Object.keys(CHANGES))('%s loses nothing that was open', async (change) => {
    const fates: Record<string, string> = {}
    for (const kind of KINDS) fates[kind] = await whatBecomesOf(kind, change, brand)
    // Three of the eight changes still let cloud work be saved in its place; after the other five
    // it must come back once its account does. Work outside the cloud is saved in every case.
    const ofCloud = ['lost login', 'role', 'right'].includes(change) ? SAVED : KEPT
    expect(fates).toEqual({
      new: SAVED,
      'local file': SAVED,
      'cell being typed': SAVED,
      task: ofCloud,
      'shared copy': ofCloud,
    })
  })
})
