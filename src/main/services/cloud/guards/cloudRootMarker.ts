import { randomUUID } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { systemCodeOf } from '@main/services/files/fileErrors'

/** Travels with every copy of the cloud folder, which is how a copy is recognised. */
const MARKER_NAME = '.velmora-cloud-root'
const MAX_MARKER_DEPTH = 64

/** A cloud folder keeps its marker for life. */
const markerIds = new Map<string, string>()

export async function ensureMarker(cloudRoot: string): Promise<void> {
  await mkdir(cloudRoot, { recursive: true })
  try {
    await writeFile(join(cloudRoot, MARKER_NAME), `${randomUUID()}\n`, { flag: 'wx' })
  } catch (error) {
    if (systemCodeOf(error) !== 'EEXIST') throw error
  }
}

/** Whether the folder, or one above it, is the cloud folder or a copy of it. */
export async function isBelowMarker(realCloudRoot: string, start: string): Promise<boolean> {
  const id = markerIds.get(realCloudRoot) || (await readMarker(realCloudRoot))
  if (!id) return false
  markerIds.set(realCloudRoot, id)
  const folders = [start]
  for (let folder = start; folder !== dirname(folder);) folders.push((folder = dirname(folder)))
  const found = await Promise.all(folders.slice(0, MAX_MARKER_DEPTH).map(readMarker))
  return found.includes(id)
}

function readMarker(folder: string): Promise<string> {
  return readFile(join(folder, MARKER_NAME), 'utf8').then(
    (text) => text.trim(),
    () => '',
  )
}
