/*
 * Runs DistributionCache against real folders and buildDistributionProject against sample
 * packages. desk gives a test an empty account folder, fullPackage or sampleShared supplies a
 * download, and the test then damages, replaces or ages what lies on the disk and reads it back.
 * Two rules recur: a package is handed out only while it is complete and unchanged, and the
 * quantities in a working copy outlast the package around them. Cleanups take 0 as the present,
 * and daysAgo counts back from there.
 */
import { once } from 'node:events'
import {
  existsSync,
  linkSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:net'
import { dirname, join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { MOCK_IDS } from '../demo/fixtures/fixedValues'
import { filesBelow, IMAGE, IMAGE_ENTRY, sampleShared } from '../testing/samplePackages'
import { DistributionCache, type SharedPackageInput } from './distributionCache'
import { buildDistributionProject } from './distributionProject'
import type { SharedRevisionUsage } from './sharedRetention'

const ID = MOCK_IDS.distributionNew
const DAY_MS = 86_400_000

/**
 * Only the identity matters to these tests. The default user is the one desk opens the cache for;
 * another one makes the copy foreign.
 */
function workingCopy(userId: string = MOCK_IDS.printer): string {
  const cloud = { kind: 'shared', teamId: MOCK_IDS.team, userId, distributionId: ID, revision: 1 }
  return JSON.stringify({ cloud })
}

function desk() {
  const folder = scratchFolder()
  return { folder, cache: new DistributionCache(folder, MOCK_IDS.team, MOCK_IDS.printer) }
}

/** With an image and two further templates, all of the same id. */
function fullPackage(revision = 1) {
  const input = sampleShared(revision)
  const { template } = input.manifest
  Object.assign(input.manifest, { assets: [IMAGE_ENTRY], extraTemplates: [template, template] })
  return { ...input, assets: [IMAGE], extraTemplateTexts: [input.templateText, input.templateText] }
}

describe('a shared revision', () => {
  it('reads back with its working copy, which outlives a second download', async () => {
    const { cache } = desk()
    // A working copy needs its package on the disk first.
    await expect(cache.writeWorkingCopy(ID, 1, '{}')).rejects.toThrow('共享模板版本尚未完整缓存')
    const input = fullPackage()
    await cache.writePackage(input)
    const workingCopyText = workingCopy()
    const workingCopyPath = await cache.writeWorkingCopy(ID, 1, workingCopyText)
    // The second download brings no image bytes and still succeeds, because the first has left
    // them in the account's assets. On an empty cache the same input is refused, as the table
    // below shows.
    const manifest = await cache.writePackage({ ...input, assets: [] })
    const { templateText, extraTemplateTexts, datasetText } = input
    expect(await cache.readPackage(ID, 1)).toEqual({
      manifest,
      templateText,
      extraTemplateTexts,
      datasetText,
      workingCopyPath,
      workingCopyText,
    })
    expect(await cache.readAssets(manifest)).toEqual([IMAGE])
  })

  // Columns are changes to the manifest, changes to the rest of the input, and the expected
  // message. The last row keeps the image's digest but swaps its bytes, so the content itself has
  // to be checked.
  it.each<[object, Partial<SharedPackageInput>, string]>([
    [{ distributionId: '../x' }, {}, 'distributionId'],
    [{ distributionId: '..\\x' }, {}, 'distributionId'],
    [{ unknownKey: [] }, {}, 'unknownKey'],
    [{ teamId: MOCK_IDS.admin }, {}, '共享模板包身份与缓存目录不一致'],
    [{}, { extraTemplateTexts: [] }, '共享模板包缺少附加模板'],
    [{}, { assets: [] }, '共享模板包缺少图片资源'],
    [
      {},
      { assets: [{ ...IMAGE, content: Buffer.from('no image') }] },
      '图片资源内容完整性校验失败',
    ],
  ])('is refused and leaves no file (%#)', async (manifest, changes, message) => {
    const { folder, cache } = desk()
    const input = { ...fullPackage(), ...changes }
    Object.assign(input.manifest, manifest)
    await expect(cache.writePackage(input)).rejects.toThrow(message)
    // Looking at the whole folder shows that the checks come before the first write, images
    // included.
    expect(filesBelow(folder)).toEqual([])
  })

  // The first match of one text is replaced by another. Putting 46 for 45 leaves the file as long
  // as it was, so its size alone cannot give the change away.
  it.each([
    [`shared/${ID}/v1/template-2.bvkt.json`, '45', '46'],
    [`shared/${ID}/v1/manifest.json`, '"size"', '"url": "https://files.invalid/", "size"'],
    [`shared/${ID}/v1/manifest.json`, MOCK_IDS.printer, MOCK_IDS.admin],
    [`shared/${ID}/v1/manifest.json`, '"revision": 1', '"revision": 2'],
    [`assets/${IMAGE.sha256}`, 'an', 'no'],
  ])('is removed when it is found changed (%#)', async (file, from, to) => {
    const { cache } = desk()
    await cache.writePackage(fullPackage())
    const path = join(cache.userRoot, file)
    writeFileSync(path, readFileSync(path, 'utf8').replace(from, to))
    expect(await cache.readPackage(ID, 1)).toBeNull()
    // No working copy lies here, so the whole revision folder goes. The next group shows what
    // stays when there is one.
    expect(existsSync(cache.revisionPath(ID, 1))).toBe(false)
    // A new download has to mend the damaged image too, since a revision with a bad image does not
    // read back.
    await cache.writePackage(fullPackage())
    expect(await cache.readPackage(ID, 1)).not.toBeNull()
  })
})

describe('the quantities in a working copy', () => {
  const PATHS = ['manifest.json', 'template.bvkt.json', 'template-1.bvkt.json', 'dataset.json']

  it.each(PATHS)('outlive damages of %s, every cleanup and another download', async (name) => {
    const { cache } = desk()
    await cache.writePackage(fullPackage())
    const path = await cache.writeWorkingCopy(ID, 1, workingCopy())
    // An autosave beside the working copy is neither read in its place nor deleted: the text read
    // back stays the older one, and this file is checked at the end.
    const backup = join(dirname(path), '.working.bvkp.autosave')
    writeFileSync(backup, 'newer still')
    const damaged = join(dirname(path), name)
    // The file is emptied, deleted, or replaced by a folder. That folder has content, so neither a
    // plain unlink nor a rename over it would clear the way for the next download.
    const damages = [
      () => writeFileSync(damaged, ''),
      () => rmSync(damaged),
      () => (rmSync(damaged), mkdirSync(join(damaged, 'x'), { recursive: true })),
    ]
    // The damages follow one another in the same cache, so each round also starts from what the
    // previous repair left.
    for (const damage of damages) {
      damage()
      expect(await cache.readPackage(ID, 1)).toBeNull()
      // No usage is known for the revision and its package is broken, yet the cleanup must leave
      // the working copy for the download that follows.
      await cache.cleanup({ revisions: [], now: 0 })
      expect(await cache.cachedRevisions(ID)).toEqual([])
      await cache.writePackage(fullPackage())
      expect((await cache.readPackage(ID, 1))?.workingCopyText).toBe(workingCopy())
    }
    expect(readFileSync(backup, 'utf8')).toBe('newer still')
  })

  it('are back with the package once a file that could not be read can be', async () => {
    const { folder, cache } = desk()
    await cache.writePackage(sampleShared())
    const path = await cache.writeWorkingCopy(ID, 1, workingCopy())
    const held = join(dirname(path), 'dataset.json')
    renameSync(held, join(folder, 'aside'))
    // Nobody can read a socket as a file, whatever his rights.
    const socket = createServer().listen(join(folder, 'socket'))
    // The socket appears in the folder only once the server listens, and the link needs it to be
    // there.
    await once(socket, 'listening')
    linkSync(join(folder, 'socket'), held)
    // Null here means "not now": the file cannot be read, which does not prove it damaged, so
    // nothing may be deleted. Once the old bytes are back, the revision reads without another
    // download.
    expect(await cache.readPackage(ID, 1)).toBeNull()
    renameSync(join(folder, 'aside'), held)
    expect((await cache.readPackage(ID, 1))?.workingCopyText).toBe(workingCopy())
    socket.close()
  })

  it('are set aside with one that is damaged or belongs to another account', async () => {
    const { cache } = desk()
    await cache.writePackage(sampleShared())
    // The first text is cut after 50 characters and no longer parses; the second is whole but
    // names another user. Both can be written, as the copy is judged on reading.
    for (const text of [workingCopy().slice(0, 50), workingCopy(MOCK_IDS.admin)]) {
      const path = await cache.writeWorkingCopy(ID, 1, text)
      expect((await cache.readPackage(ID, 1))?.workingCopyText).toBeNull()
      // The text is kept under another name, not lost. In the second round the file must hold the
      // second text, so an earlier one set aside is replaced.
      expect(readFileSync(`${path}.unusable`, 'utf8')).toBe(text)
    }
  })

  it('expire with the revision when nothing else is left of it', async () => {
    const { cache } = desk()
    await cache.writePackage(sampleShared())
    const path = await cache.writeWorkingCopy(ID, 1, workingCopy())
    rmSync(join(dirname(path), 'manifest.json'))
    // Without its manifest the revision is no package any more, but its folder still counts, so
    // that the cleanup can find it and let it expire.
    expect(await cache.revisionsOnDisk(ID)).toEqual([1])
    await cache.cleanup({ revisions: [usage(1, { lastOpenedAt: daysAgo(30) })], now: 0 })
    expect(await cache.revisionsOnDisk(ID)).toEqual([])
  })
})

it.each(['shared', `shared/${ID}`, `shared/${ID}/v1`, 'assets'])(
  'a link in the place of "%s" leads no write and no removal out of the account folder',
  async (place) => {
    const { cache } = desk()
    await cache.writePackage(fullPackage())
    await cache.writeWorkingCopy(ID, 1, workingCopy())
    const outside = join(scratchFolder(), 'outside')
    const path = join(cache.userRoot, place)
    // The real folder moves out and a link takes its place, so whatever follows the link would
    // change files outside.
    renameSync(path, outside)
    symlinkSync(outside, path)
    const before = filesBelow(outside)

    await cache.readPackage(ID, 1)
    // A refusal is as good as a write that stays inside, so errors are swallowed; what counts is
    // the comparison at the end.
    for (const revision of [1, 2]) await cache.writePackage(fullPackage(revision)).catch(() => {})
    await cache.writeWorkingCopy(ID, 1, 'x').catch(() => {})
    // The removed status and a limit of 0 bytes both press for deletion, so the cleanup has every
    // reason to try.
    await cache.cleanup({ revisions: [usage(1, { status: 'removed' })], now: 0, maxBytes: 0 })
    await cache.removeDistribution(ID, 2)
    await cache.removeDistribution(ID)
    expect(filesBelow(outside)).toEqual(before)
  },
)

/**
 * Dates lie before 1970 because the cleanups run with now at 0: daysAgo(1) is midnight UTC on 31
 * December 1969.
 */
const daysAgo = (days: number) => new Date(-days * DAY_MS).toISOString()
/**
 * By default the revision has no reason to expire: active, opened yesterday, neither switched nor
 * disabled. A test names just what it changes.
 */
const usage = (revision: number, changes: Partial<SharedRevisionUsage>): SharedRevisionUsage => ({
  distributionId: ID,
  revision,
  status: 'active',
  isLatest: false,
  isCurrent: false,
  lastOpenedAt: daysAgo(1),
  switchedAt: null,
  disabledAt: null,
  ...changes,
})

describe('the cleanup', () => {
  // The rows stand on both sides of the limits: 7 days after being disabled or switched away from,
  // 30 days after the last opening. Being current outweighs even a removal. Being the latest
  // protects from age alone, and for a disabled revision the last opening does not count, so 6
  // days disabled and 40 unopened stays.
  it.each<[Partial<SharedRevisionUsage>, 'stays' | 'goes']>([
    [{ status: 'removed', isCurrent: true }, 'stays'],
    [{ status: 'removed', isLatest: true }, 'goes'],
    [{ status: 'disabled', disabledAt: daysAgo(6), lastOpenedAt: daysAgo(40) }, 'stays'],
    [{ status: 'disabled', disabledAt: daysAgo(7), isLatest: true }, 'goes'],
    [{ isLatest: true, lastOpenedAt: daysAgo(400) }, 'stays'],
    [{ lastOpenedAt: daysAgo(29), switchedAt: daysAgo(6) }, 'stays'],
    [{ lastOpenedAt: daysAgo(30) }, 'goes'],
    [{ switchedAt: daysAgo(7) }, 'goes'],
  ])('judges %j: it %s', async (changes, fate) => {
    const { cache } = desk()
    await cache.writePackage(sampleShared())
    await cache.cleanup({ revisions: [usage(1, changes)], now: 0 })
    expect(await cache.cachedRevisions(ID)).toEqual(fate === 'stays' ? [1] : [])
  })

  it('makes room from the least recently opened on, and spares the open one and a download', async () => {
    const { cache } = desk()
    for (const revision of [1, 2, 3]) await cache.writePackage(sampleShared(revision))
    // Two empty folders: v9 is named like a revision and is cleared as incomplete, while v09, with
    // its leading zero, must not be reported as one.
    for (const name of ['v9', 'v09']) mkdirSync(join(cache.sharedRoot, ID, name))
    const revisions = [
      usage(1, { isCurrent: true, lastOpenedAt: daysAgo(9) }),
      usage(2, {}),
      usage(3, { lastOpenedAt: daysAgo(2) }),
    ]
    // Revision 10 arrives while the cleanup runs, and no usage mentions it. With room for 0 bytes
    // it would be the first to go if a download under way were not spared.
    const [, result] = await Promise.all([
      cache.writePackage(sampleShared(10)),
      cache.cleanup({ revisions, now: 0, maxBytes: 0 }),
    ])
    // Revision 3 was opened 2 days ago and revision 2 yesterday, so 3 goes first. Revision 1, at 9
    // days the oldest, stays because it is open.
    expect(result).toMatchObject({
      removed: [`${ID}:v3`, `${ID}:v2`],
      incompleteRemoved: [`${ID}:v9`],
    })
    expect(await cache.cachedRevisions(ID)).toEqual([1, 10])
    // The second argument is the revision to keep. Without it the whole distribution goes, and a
    // repeated call finds nothing and answers an empty list.
    expect(await cache.removeDistribution(ID, 10)).toEqual([`${ID}:v1`])
    expect([await cache.removeDistribution(ID), await cache.removeDistribution(ID)]).toEqual([
      [ID],
      [],
    ])
  })
})

describe('the working copy of a shared template', () => {
  const build = ({
    manifest,
    templateText,
    datasetText,
    assets,
    extraTemplateTexts,
  }: ReturnType<typeof fullPackage>) =>
    buildDistributionProject(
      manifest,
      templateText,
      datasetText,
      MOCK_IDS.printer,
      assets,
      extraTemplateTexts,
    )

  it('holds every template under an id of its own', async () => {
    const { template } = MOCK_IDS
    // The package holds one template three times under the same id. The first keeps it and stays
    // active, the others get -2 and -3, so that an id points to one template.
    expect(await build(fullPackage())).toMatchObject({
      templates: [{ id: template }, { id: `${template}-2` }, { id: `${template}-3` }],
      activeTemplateId: template,
      sheet: { rows: Array.from({ length: 3 }, () => ({ checked: true })) },
      cloud: { kind: 'shared', distributionId: ID, userId: MOCK_IDS.printer, revision: 1 },
    })
  })

  // The rows promise a grant for another user, the dataset of revision 2, 4 rows where the content
  // has 3, and a label size unlike the template's. The content stays as it was, so the manifest
  // alone causes the refusal.
  it.each([
    [
      { grant: { ...sampleShared().manifest.grant, userId: MOCK_IDS.admin } },
      '共享模板包清单或权限版本无效',
    ],
    [{ dataset: sampleShared(2).manifest.dataset }, '资料内容完整性校验失败'],
    [{ rowCount: 4 }, '共享模板包清单与内容不一致'],
    [{ label: { width: 45, height: 99 } }, '共享模板包清单与内容不一致'],
  ])('is refused for a manifest that does not fit (%#)', async (changes, message) => {
    const input = fullPackage()
    Object.assign(input.manifest, changes)
    await expect(build(input)).rejects.toMatchObject({
      name: 'DistributionPackageValidationError',
      message,
    })
  })
})
