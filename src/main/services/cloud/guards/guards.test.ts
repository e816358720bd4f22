/*
 * Checks the file guards against a real scratch folder with a marked cloud root, two users'
 * folders and symbolic links. A test picks who is working through the facts, calls a guard and
 * compares the outcome, which is the word allowed or the code of the thrown error. The facts and
 * the live client are variables that the guards read at each call, so a test can change roles
 * midway. Building the guards anew over the same folder stands for a restart of the program, after
 * which only what was stored still counts.
 */
import { cpSync, mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { beforeEach, describe, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import type { PermissionCode, UserRole } from '@contract/index'
import type { FileServiceError } from '@main/services/files/fileErrors'
import { pathVerdict, type CloudContentState, type PrinterFacts } from './verdicts'
import { createGuards, type Guards } from '../fileGuards'
import { NO_SESSION, policyFor, type CloudContentAuthority } from '../printerPolicy'
import { createKeyFileSecrets } from '@shell/app/secrets'
import { ensureMarker } from './cloudRootMarker'
import { projectFingerprint } from './projectFingerprint'

/**
 * The signed-in account in these tests; the user called other is a colleague in the same team.
 */
const OWN = { teamId: 'team', userId: 'me' }
const TASK = { kind: 'task', ...OWN, taskId: 't', revision: 1 }
const SHARED = { kind: 'shared', ...OWN, distributionId: 'd', revision: 2 }
/**
 * The folders repeat the members of the markers: tasks/t/r1 is revision 1 of task t, and
 * shared/d/v2 is revision 2 of template d. The write tests change one side and expect a refusal,
 * as for a project of template e in the folder of d.
 */
const TASK_COPY = 'cloud/team/me/tasks/t/r1/working.bvkp'
const SHARED_COPY = 'cloud/team/me/shared/d/v2/working.bvkp'
const ALL_LIMITS = { allowQtyEdit: true, allowCellEdit: true, allowExport: true }
const openTask: CloudContentState = {
  kind: 'task',
  taskId: 't',
  revision: 1,
  revoked: false,
  removed: false,
}
const openShared: CloudContentState = {
  kind: 'shared',
  distributionId: 'd',
  revision: 2,
  status: 'active',
  removed: false,
  limits: ALL_LIMITS,
}

let folder: string
let guards: Guards
/**
 * Not reset between tests, so a test that asks a guard must first set it, mostly through actAs.
 */
let printerFacts: () => Promise<PrinterFacts>
let liveClient: CloudContentAuthority | null
const at = (path: string) => join(folder, path)

// The marker has to exist before any path is judged, since it is what makes the folder, and later
// its copy, recognisable.
beforeEach(async () => {
  folder = scratchFolder()
  await ensureMarker(at('cloud'))
  for (const user of ['me', 'other']) mkdirSync(at(`cloud/team/${user}`), { recursive: true })
  liveClient = null
  restart()
})

/** What holds after it was on the disk. */
function restart(changes: Partial<Parameters<typeof createGuards>[0]> = {}) {
  // The cloud function reads both variables when it is called, not here, so actAs works on guards
  // that already exist. The data folder stays the same, which lets new guards find what the former
  // ones stored.
  guards = createGuards({
    cloud: async () => ({ printerFacts, liveClient }),
    log: { warn() {}, error() {} },
    secrets: createKeyFileSecrets(() => folder),
    dataFolder: folder,
    desktopExtension: null,
    ...changes,
  })
}

function factsOf(
  who: UserRole | 'local',
  codes?: PermissionCode[],
  content?: CloudContentState,
): PrinterFacts {
  const cloudRoot = at('cloud')
  if (who === 'local') return { ...NO_SESSION, identity: 'local', cloudRoot }
  // Leaving the codes out means that no list of rights is known, which is not the same as an empty
  // list: the policy table expects no print block for the first and the block 'permission' for the
  // second.
  const permissions = codes && { version: 1, codes }
  return {
    identity: 'account',
    roleFacts: { role: who, printPoint: null },
    userCacheRoot: at('cloud/team/me'),
    cloudRoot,
    permissions,
    content,
  }
}

function actAs(...args: Parameters<typeof factsOf>) {
  printerFacts = async () => factsOf(...args)
}

/**
 * One template element at x and one row whose column A holds A1 and column B the quantity 3.
 * Changing x, the first cell or the second cell therefore tests layout, content and quantity apart
 * from each other. Other members land at the top level of the project.
 */
function project(
  cloud?: object,
  { x = 1, cells = ['A1', '3'], ...more }: Record<string, unknown> = {},
) {
  const sheet = { columns: [{ key: 'A' }, { key: 'B' }], rows: [{ id: 'r', cells }] }
  return { templates: [{ elements: [{ x }] }], sheet, cloud, ...more }
}

/**
 * Turns a refusal into a value, so that several attempts fit in one array and the first refusal
 * does not end Promise.all.
 */
const outcome = (guard: Promise<unknown>) =>
  guard.then(
    () => 'allowed',
    (error: FileServiceError) => error.code,
  )

describe('paths', () => {
  // The folder of the account is itself forbidden, though files in it are allowed. A name that
  // merely begins like the cloud folder is free, and so is a folder whose marker holds another id.
  // The link from the colleague's folder to one's own is refused as well: the path as written
  // counts, not just where it leads.
  it.each([
    ['admin', 'cloud/team/me/new/file', 'allowed'],
    ['admin', 'cloud-notes/file', 'allowed'],
    ['admin', 'with-other-marker/file', 'allowed'],
    ['local', 'cloud/team/me/new/file', 'forbidden'],
    ['admin', 'cloud/team/me', 'forbidden'],
    ['admin', 'cloud/accounts.bin', 'forbidden'],
    ['admin', 'cloud/team/me/../other/file', 'forbidden'],
    ['admin', 'cloud/team/me/to-other/file', 'forbidden'],
    ['admin', 'cloud/team/other/to-me/file', 'forbidden'],
    ['admin', 'shortcut/file', 'forbidden'],
    ['admin', 'copy/team/me/file', 'forbidden'],
  ] as const)('for %s, %s is %s', async (who, path, verdict) => {
    // Copied after the marker was written, so the copy carries the same id; the other marker gets
    // a random id of its own. The links are made later and are not part of the copy.
    cpSync(at('cloud'), at('copy'), { recursive: true })
    await ensureMarker(at('with-other-marker'))
    symlinkSync(at('cloud/team/other'), at('cloud/team/me/to-other'))
    symlinkSync(at('cloud/team/me'), at('cloud/team/other/to-me'))
    symlinkSync(at('cloud/team/other'), at('shortcut'))
    // Put together as text, because join would resolve the two dots before the guard sees them.
    // The second spelling is a file URL with its scheme in capitals, and must get the same
    // verdict.
    const spellings = [`${folder}/${path}`, `FILE://${folder}/${path}`]
    expect(await Promise.all(spellings.map((each) => pathVerdict(factsOf(who), each)))).toEqual([
      verdict,
      verdict,
    ])
  })

  it.each(['', 'relative', '/a\0b', 'file://host/%2F'])(
    '%j is forbidden once there is a cloud folder',
    async (path) => {
      expect(await pathVerdict(factsOf('admin'), path)).toBe('forbidden')
      // With the folder gone there is nothing to protect, so even a path that cannot be understood
      // is let through.
      rmSync(at('cloud'), { recursive: true })
      expect(await pathVerdict(factsOf('admin'), path)).toBe('allowed')
    },
  )
})

describe('the policy', () => {
  // The values stand for printer mode, editing quantities, exporting, editing cells and the print
  // block, in this order. Rows with three values leave the last two undefined, which toEqual
  // treats like members that are absent.
  it.each([
    { name: 'nobody', facts: () => factsOf('local'), is: [false, true, true] },
    { name: 'a designer', facts: () => factsOf('designer', []), is: [false, true, true] },
    {
      name: 'an account without a role',
      facts: () => ({ ...factsOf('admin'), roleFacts: null }),
      is: [false, true, true],
    },
    {
      name: 'an account without a role, with a task',
      // The same account as above without a role, but an open task alone is enough to put it in
      // printer mode.
      facts: () => ({ ...factsOf('admin', undefined, openTask), roleFacts: null }),
      is: [true, false, false, false, null],
    },
    {
      name: 'a printer without a list',
      facts: () => factsOf('printer', undefined, openTask),
      is: [true, false, false, false, null],
    },
    {
      name: 'an administrator with a task',
      facts: () => factsOf('admin', undefined, openTask),
      is: [true, true, true, false, null],
    },
    {
      name: 'an empty list',
      facts: () => factsOf('admin', [], openShared),
      is: [true, false, false, false, 'permission'],
    },
    {
      name: 'a revoked task',
      facts: () => factsOf('printer', [], { ...openTask, revoked: true }),
      is: [true, false, false, false, 'revoked'],
    },
    {
      name: 'limits narrower than the rights',
      // Both sources must agree: the administrator's role would let it export, but the limit of
      // this template does not. The disabled status blocks printing while quantities and cells
      // stay editable.
      facts: () =>
        factsOf('admin', undefined, {
          ...openShared,
          status: 'disabled',
          limits: { ...ALL_LIMITS, allowExport: false },
        }),
      is: [true, true, false, true, 'disabled'],
    },
  ])('of $name', ({ facts, is: [isPrinterMode, canEditQty, canExport, canEditCells, block] }) => {
    const { content: _, canPrint, ...policy } = policyFor(facts())
    expect(policy).toEqual({ isPrinterMode, canEditQty, canExport, canEditCells, block })
    // Printing is denied exactly when there is a reason to show, so the two members cannot drift
    // apart.
    expect(canPrint === false).toBe(Boolean(block))
  })

  it.each([
    { name: 'a local project', content: undefined, own: 'allowed' },
    { name: 'a task', content: openTask, own: 'NO_PERMISSION' },
  ])('of $name when the facts cannot be read', async ({ content, own }) => {
    actAs('admin', undefined, content)
    // Lets the guards see once what is open, before every later reading fails. With a task open
    // the export must then stay refused, while a local project keeps its freedom.
    await guards.currentFacts()
    printerFacts = () => Promise.reject(new Error('lost'))
    const attempts = [
      guards.assertExportAllowed(),
      guards.assertReadAllowed(at(TASK_COPY), 'file:read'),
      guards.assertWriteAllowed(at('own.bvkp'), project()),
      guards.untitledBackupRoot(),
    ]
    expect(await Promise.all(attempts.map(outcome))).toEqual([
      own,
      'CLOUD_CONTENT_FORBIDDEN',
      'allowed',
      'allowed',
    ])
    expect(await guards.printBlockedReason(null)).toBeNull()
  })

  it("leaves everybody's own projects alone where the cloud cannot be opened", async () => {
    restart({ cloud: () => Promise.reject(new Error('lost')) })
    await guards.assertWriteAllowed(at('own.bvkp'), project())
    const job = { path: at('own.bvkp'), createdAt: '', cloud: null }
    expect(await guards.printBlockedReason(job)).toBeNull()
  })
})

describe('writing', () => {
  const REFUSED = 'NO_PERMISSION'
  const FOREIGN = 'CLOUD_CONTENT_FORBIDDEN'
  const desktopFile = (more = {}) =>
    project({ ...SHARED, ...more }, { receivedSharedDesktop: true })

  beforeEach(() => {
    // The reference is the project as it was sent, with B as the quantity column. Only revision 2
    // has one, so a file that claims revision 3 has nothing to be compared with and is refused
    // even for an administrator.
    const fingerprint = projectFingerprint(project(), 'B')!
    liveClient = {
      noteOpened: async () => {},
      contentState: async () => openShared,
      sharedReference: async (_, revision) =>
        revision === 2 ? { ...fingerprint, qtyColumnKey: 'B' } : null,
      asSent: async () => null,
    }
  })

  // The two refusals show which check came first. For a printer the place is judged before the
  // owner, so a colleague's folder gives NO_PERMISSION, while an administrator passes that step
  // and gets CLOUD_CONTENT_FORBIDDEN. In the shared copy a printer may turn the quantity 3 into 99
  // but not A1 into A2; an administrator may do both, yet may not move the element from x 1 to 2.
  it.each([
    ['printer', TASK_COPY, project(TASK), 'allowed'],
    ['printer', 'cloud/team/me/tasks/t/r1/.working.bvkp.autosave', project(TASK), 'allowed'],
    [
      'printer',
      'cloud/team/me/tasks/t/r1/.working.bvkp.1a2b3c4d.autosave',
      project(TASK),
      'allowed',
    ],
    ['printer', 'cloud/team/me/autosave/untitled.bvkp.autosave', project(), 'allowed'],
    ['printer', 'desktop/task.bvkp', project(TASK), REFUSED],
    ['printer', 'desktop/shared.bvkp', desktopFile(), REFUSED],
    ['printer', 'cloud/team/me/tasks/t/r01/working.bvkp', project(TASK), REFUSED],
    ['printer', 'cloud/team/me/sync.json', project(), REFUSED],
    ['printer', 'cloud/team/other/tasks/t/r1/working.bvkp', project(), REFUSED],
    ['admin', 'cloud/team/other/tasks/t/r1/working.bvkp', project(), FOREIGN],
    ['printer', TASK_COPY, project({ ...TASK, userId: 'other' }), FOREIGN],
    ['local', 'desktop/task.bvkp', project(TASK), FOREIGN],
    ['local', 'desktop/own.bvkp', project({ kind: 'publisher', teamId: 'any' }), 'allowed'],
    ['printer', SHARED_COPY, project(SHARED, { cells: ['A1', '99'] }), 'allowed'],
    ['printer', SHARED_COPY, project(SHARED, { cells: ['A2', '3'] }), REFUSED],
    ['admin', SHARED_COPY, project(SHARED, { cells: ['A2', '3'] }), 'allowed'],
    ['admin', 'desktop/shared.bvkp', project(SHARED, { x: 2 }), REFUSED],
    ['admin', 'desktop/shared.bvkp', project({ ...SHARED, revision: 3 }), REFUSED],
    ['printer', SHARED_COPY, project(), REFUSED],
    ['printer', SHARED_COPY, project({ ...SHARED, distributionId: 'e' }), REFUSED],
  ] as const)('%$: by %s to %s', async (who, path, document, expected) => {
    actAs(who)
    expect(await outcome(guards.assertWriteAllowed(at(path), document))).toBe(expected)
  })

  it("in the desktop mode takes the account's desktop file, and reads a colleague's", async () => {
    actAs('printer')
    // Given in capitals on purpose: the files end in Nrlp and nrlp, and both must match.
    restart({ desktopExtension: 'NRLP' })
    const attempts = [
      guards.assertWriteAllowed(at('a.Nrlp'), desktopFile()),
      guards.assertWriteAllowed(at('.a.nrlp.autosave'), desktopFile()),
      guards.assertContentAllowed(desktopFile({ userId: 'other' }), 'file:read'),
      guards.assertWriteAllowed(at('a.txt'), desktopFile()),
      guards.assertWriteAllowed(at('a.nrlp'), desktopFile({ userId: 'other' })),
      guards.assertContentAllowed(desktopFile({ teamId: 'other' }), 'file:read'),
      guards.assertSaveAsAllowed(),
    ]
    expect(await Promise.all(attempts.map(outcome))).toEqual([
      'allowed',
      'allowed',
      'allowed',
      REFUSED,
      REFUSED,
      FOREIGN,
      REFUSED,
    ])
  })

  it('takes quantities beside cells that were edited while that was allowed', async () => {
    const edited = (quantity: string) => project(SHARED, { cells: ['A2', quantity] })
    const save = (document: object) => outcome(guards.assertWriteAllowed(at(SHARED_COPY), document))
    actAs('printer')
    mkdirSync(dirname(at(SHARED_COPY)), { recursive: true })
    // An autosave beside the working copy already holds A2, which differs from the A1 that was
    // sent. A2 with a new quantity is therefore accepted, but A3 is in neither, and a moved
    // element is not excused by the edited cell.
    const backup = at('cloud/team/me/shared/d/v2/.working.bvkp.1a2b3c4d.autosave')
    writeFileSync(backup, JSON.stringify(edited('3')))
    expect([
      await save(edited('7')),
      await save(project(SHARED, { cells: ['A3', '7'] })),
      await save(project(SHARED, { cells: ['A2', '7'], x: 2 })),
    ]).toEqual(['allowed', REFUSED, REFUSED])
  })

  it('takes the local project that was open when printer mode began, until it is closed', async () => {
    const save = (path: string, document: object = project()) =>
      outcome(guards.assertWriteAllowed(at(path), document))
    actAs('designer')
    // Outside printer mode this is kept in memory only, which is why the first save as a printer
    // is still refused. Only keepOpenFile stores the path, and the restart proves that it comes
    // from the disk.
    await guards.localFiles.noteOpenFile(at('own.bvkp'))
    actAs('printer')
    expect(await save('own.bvkp')).toBe(REFUSED)
    await guards.localFiles.keepOpenFile()
    restart()
    expect([
      await save('own.bvkp', project({ kind: 'publisher' })),
      await save('.own.bvkp.autosave'),
      await save('other.bvkp'),
      await save('own.bvkp', project(TASK)),
      await outcome(guards.assertSaveAsAllowed()),
    ]).toEqual(['allowed', 'allowed', REFUSED, REFUSED, REFUSED])
    // Opening another project ends the exception for good: going back to the same file does not
    // bring it back.
    await guards.localFiles.noteOpenFile(at(TASK_COPY))
    await guards.localFiles.noteOpenFile(at('own.bvkp'))
    expect(await save('own.bvkp')).toBe(REFUSED)
  })

  it('lets work that was never saved have a place, but one only', async () => {
    const save = (path: string) => outcome(guards.assertWriteAllowed(at(path), project()))
    actAs('printer')
    guards.localFiles.notePageLoaded()
    // Nothing is open and nothing has changed, so no place is owed. After unsaved work is noted,
    // the same call stores an open project whose path is null, and the save dialog is allowed.
    await guards.localFiles.keepOpenFile()
    expect(await outcome(guards.assertSaveAsAllowed())).toBe(REFUSED)
    guards.localFiles.noteUnsavedWork(true)
    await guards.localFiles.keepOpenFile()
    // The first place may turn out to be full.
    for (const name of ['full.bvkp', 'own.bvkp']) {
      // A second choice replaces the first, because the stored path stays null until the project
      // is noted as open under its new name. The chosen place is held in memory, so no restart may
      // come in between.
      await guards.assertSaveAsAllowed()
      await guards.approveSaveAsTarget(at(name))
      expect(await save(name)).toBe('allowed')
    }
    // Fixes the place as own.bvkp; from here on the earlier choice is refused and the dialog
    // closed.
    await guards.localFiles.noteOpenFile(at('own.bvkp'))
    expect([
      await save('own.bvkp'),
      await save('full.bvkp'),
      await outcome(guards.assertSaveAsAllowed()),
    ]).toEqual(['allowed', REFUSED, REFUSED])
  })

  it('in the desktop mode takes a local copy where the dialog has approved one', async () => {
    actAs('printer', ['print.export'])
    // The right to export is not enough by itself; the guards must also have been given a desktop
    // extension.
    expect(await outcome(guards.assertSaveAsAllowed())).toBe(REFUSED)
    restart({ desktopExtension: 'nrlp' })
    await guards.assertSaveAsAllowed()
    await guards.approveSaveAsTarget(at('copy.nrlp'))
    // The approved copy has to outlast a restart. It covers the file and its autosave, but not a
    // publisher's project, which the file that was open when printer mode began may be.
    restart({ desktopExtension: 'nrlp' })
    const attempts = [
      guards.assertWriteAllowed(at('copy.nrlp'), project()),
      guards.assertWriteAllowed(at('.copy.nrlp.autosave'), project()),
      guards.assertWriteAllowed(at('copy.nrlp'), project({ kind: 'publisher' })),
      guards.assertWriteAllowed(at('other.nrlp'), project()),
    ]
    expect(await Promise.all(attempts.map(outcome))).toEqual([
      'allowed',
      'allowed',
      REFUSED,
      REFUSED,
    ])
  })
})
