import { execFile } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { windowsTool } from '@shell/app/windowsTools'
import { nativeLibrary } from '@shell/native/nativeLibrary'
import { readTextIfPresent } from '../storage/stateFiles'
import { identityFromSmbios, parseSmbios } from './smbios'

/** The letters "RSMB": the provider of the raw firmware table. */
const RSMB_SIGNATURE = 0x52534d42
const TOOL_TIMEOUT_MS = 10_000

/** The same text on every run on this computer, and on no other. */
export async function readMachineIdentity(dataFolder: string): Promise<string> {
  if (process.platform === 'win32') return readWindowsIdentity()
  if (process.platform === 'darwin') return readMacIdentity()
  if (process.platform === 'linux') return readLinuxIdentity(dataFolder)
  throw new Error(`不支持的平台：${process.platform}`)
}

/** Containers and fresh images have no id of their own. */
export async function readLinuxIdentity(
  dataFolder: string,
  idFile = '/etc/machine-id',
): Promise<string> {
  const substitute = join(dataFolder, 'machine-id')
  const known = (await readId(idFile)) || (await readId(substitute))
  if (known) return `linux:${known}`
  const id = randomUUID()
  await mkdir(dataFolder, { recursive: true })
  await writeFileAtomically(substitute, `${id}\n`)
  return `linux:${id}`
}

async function readId(path: string): Promise<string | undefined> {
  return (await readTextIfPresent(path))?.trim()
}

async function readWindowsIdentity(): Promise<string> {
  const identity = identityFromSmbios(parseSmbios(readWindowsSmbios()))
  if (identity) return identity
  const key = String.raw`HKLM\SOFTWARE\Microsoft\Cryptography`
  const output = await runTool(windowsTool('reg'), ['query', key, '/v', 'MachineGuid', '/reg:64'])
  const guid = /MachineGuid\s+REG_SZ\s+([\da-f-]{36})/i.exec(output)?.[1]
  if (!guid) throw new Error('固件与系统里都没有可用的机器标识')
  return `os:${guid.toUpperCase()}`
}

function readWindowsSmbios(): Buffer {
  const getTable = nativeLibrary('kernel32.dll').library.func(
    'uint32_t __stdcall GetSystemFirmwareTable(uint32_t provider, uint32_t id, void *table, uint32_t size)',
  )
  const size: number = getTable(RSMB_SIGNATURE, 0, null, 0)
  if (!Number.isInteger(size) || size <= 8) {
    throw new Error(`GetSystemFirmwareTable 返回的大小无效：${size}`)
  }
  const table = Buffer.alloc(size)
  const written: number = getTable(RSMB_SIGNATURE, 0, table, size)
  if (written !== size) throw new Error(`GetSystemFirmwareTable 读取不完整：${written} / ${size}`)
  return table
}

async function readMacIdentity(): Promise<string> {
  const output = await runTool('ioreg', ['-rd1', '-c', 'IOPlatformExpertDevice'])
  const uuid = /"IOPlatformUUID"\s*=\s*"([\da-f-]+)"/i.exec(output)?.[1]
  if (!uuid) throw new Error('ioreg 输出里没有 IOPlatformUUID')
  return `mac:${uuid.toUpperCase()}`
}

async function runTool(name: string, args: string[]): Promise<string> {
  const options = { windowsHide: true, timeout: TOOL_TIMEOUT_MS }
  return (await promisify(execFile)(name, args, options)).stdout
}
