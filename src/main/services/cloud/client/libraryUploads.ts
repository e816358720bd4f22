import { cutText } from '@/core/cutText'
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import { MAX_LIBRARY_NAME_LENGTH, type TemplateSummary } from '@contract/index'
import type { RouteCallInput } from '../http/apiTransport'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'
import type { Send } from './operations'

/** Each time that one is overtaken, somebody else has got through: so many may publish at once. */
const MAX_TURNS = 30
const OVERTAKEN: CloudErrorCode[] = ['VERSION_CONFLICT', 'NAME_TAKEN']

/** Templates and datasets have the same fields. */
type LibraryItem = TemplateSummary

interface Shelf {
  list: () => Promise<LibraryItem[]>
  create: (name: string) => Promise<LibraryItem>
  addVersion: (input: RouteCallInput) => Promise<{ id: string }>
}

interface Upload {
  /** Where it went before. */
  linkedId: string | null | undefined
  name: string
  content: string
}

export const templatesOf = (send: Send): Shelf => ({
  list: async () => (await send('listTemplates')).items,
  create: async (name) => (await send('createTemplate', { body: { name } })).template,
  addVersion: async (input) => (await send('createTemplateVersion', input)).version,
})

export const datasetsOf = (send: Send): Shelf => ({
  list: async () => (await send('listDatasets')).items,
  create: async (name) => (await send('createDataset', { body: { name } })).dataset,
  addVersion: async (input) => (await send('createDatasetVersion', input)).version,
})

/**
 * The function makes a new version of the linked item, of one with that name, or of a new one.
 * Whoever is overtaken by a colleague looks again and goes on: nothing is wrong with his order.
 * The note tells apart the versions of an item that several orders share.
 */
export function libraryUploads({ list, create, addVersion }: Shelf, versionNote: string) {
  const used = new Set<string>()
  let items: LibraryItem[] | null = null

  async function upload({ linkedId, name, content }: Upload) {
    items ??= await list()
    let item = items.find(({ id }) => id === linkedId) ?? items.find((each) => each.name === name)
    if (!item) items.push((item = await create(name)))
    // Two templates of the project would become versions of one.
    if (used.has(item.id)) throw new CloudRequestError('VALIDATION_FAILED')
    const note = item.name === versionNote ? undefined : versionNote
    const { id: versionId } = await addVersion({
      params: { id: item.id },
      body: { content, expectedCurrentVersionNo: item.currentVersionNo, note },
    })
    used.add(item.id)
    return { itemId: item.id, versionId }
  }

  return async function uploadInTurn(wanted: Upload): ReturnType<typeof upload> {
    let { name } = wanted
    for (let turn = 1; turn <= MAX_TURNS; turn++) {
      try {
        return await upload({ ...wanted, name })
      } catch (error) {
        const code = errorCodeOf(error)
        if (!OVERTAKEN.includes(code)) throw error
        items = await list()
        // Archived items keep their names, and are not listed.
        const isHidden = code === 'NAME_TAKEN' && !items.some((item) => item.name === name)
        if (isHidden) name = `${cutText(wanted.name, MAX_LIBRARY_NAME_LENGTH - 3)} ${turn + 1}`
      }
    }
    throw new CloudRequestError('SERVICE_UNAVAILABLE')
  }
}
