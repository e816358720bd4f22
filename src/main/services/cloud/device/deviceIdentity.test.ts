import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createDeviceIdentity } from './deviceIdentity'
import { readLinuxIdentity } from './machineIdentity'
import { identityFromSmbios, parseSmbios } from './smbios'

function structure(type: number, fields: number[], strings: string[] = []) {
  return Buffer.from([
    type,
    fields.length + 4,
    0,
    0,
    ...fields,
    ...Buffer.from(`${strings.join('\0')}\0\0`),
  ])
}

const counting = (length: number) => Array.from({ length }, (_, n) => n + 1)
const system = (uuid: number[]) => structure(1, [0, 0, 0, 0, ...uuid, 0])
const board = (maker: string, serial?: string) =>
  structure(2, [1, 2, 0, serial ? 3 : 0], [maker, 'B450', ...(serial ? [serial] : [])])
const processor = structure(4, [0, 0, 0, 0, ...counting(8)])
const blankSystem = system(Array(16).fill(0xff))

it.each([
  {
    name: 'the system UUID, its first groups reversed',
    table: [structure(0, []), system(counting(16)), board('A', 'S1')],
    identity: 'uuid:04030201-0605-0807-090A-0B0C0D0E0F10',
  },
  {
    name: 'the first board with a serial, when the UUID is a placeholder',
    table: [blankSystem, board('A'), board('B', ' S2 '), board('C', 'S3'), processor],
    identity: 'board:S2|B|B450|cpu:0807060504030201',
  },
  { name: 'no unfilled serial', table: [board('A', ' To Be Filled By O.E.M. ')], identity: null },
  { name: 'no serial of zeros', table: [board('A', '0000-0000')], identity: null },
  { name: 'nothing behind the end', table: [structure(127, []), board('A', 'S')], identity: null },
  {
    name: 'what stands before a broken structure',
    table: [board('A', 'S1'), Buffer.from([4, 3, 0, 0]), processor],
    identity: 'board:S1|A|B450|cpu:',
  },
])('takes $name', ({ table, identity }) => {
  const header = Buffer.alloc(8)
  header.writeUInt32LE(Buffer.concat(table).length, 4)
  expect(identityFromSmbios(parseSmbios(Buffer.concat([header, ...table])))).toBe(identity)
})

it('keeps an id of its own on a Linux without one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'device-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const idFile = join(folder, 'system-id')
  const substitute = await readLinuxIdentity(folder, idFile)
  expect(substitute).toMatch(/^linux:[\da-f-]{36}$/)
  writeFileSync(idFile, '\n')
  expect(await readLinuxIdentity(folder, idFile)).toBe(substitute)
  writeFileSync(idFile, 'abc123\n')
  expect(await readLinuxIdentity(folder, idFile)).toBe('linux:abc123')
})

it('reads the identity once, and again only after a failure', async () => {
  const read = vi.fn(async () => 'linux:abc').mockRejectedValueOnce(new Error('busy'))
  const { readDeviceHash, readDeviceInfo } = createDeviceIdentity(read, { withhold() {} })
  await expect(readDeviceHash()).rejects.toThrow('busy')
  const [hash, info] = await Promise.all([readDeviceHash(), readDeviceInfo('  ')])
  // Every computer in the field is known by this derivation.
  expect(hash).toBe('2c89f323f85401508f9e05ee3d9c59c8fa44a9331ff83b0f82dadc42c139db41')
  expect(info).toMatchObject({ hash, appVersion: '0.0.0' })
  expect(read).toHaveBeenCalledTimes(2)
})
