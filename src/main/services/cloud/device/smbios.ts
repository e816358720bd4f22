/** What the firmware's table tells of this computer. */
interface SmbiosFacts {
  systemUuid: string | null
  boardManufacturer: string | null
  boardProduct: string | null
  boardSerial: string | null
  processorId: string | null
}

interface Structure {
  type: number
  fields: Buffer
  strings: string[]
}

const HEADER_BYTES = 8
const SHORTEST_STRUCTURE = 4
const TYPE = { system: 1, baseboard: 2, processor: 4, end: 127 }

/** The last two are one factory default of many boards, read in either byte order. */
const PLACEHOLDER_UUIDS = [
  '00000000-0000-0000-0000-000000000000',
  'FFFFFFFF-FFFF-FFFF-FFFF-FFFFFFFFFFFF',
  '03000200-0400-0500-0006-000700080009',
  '00020003-0004-0005-0006-000700080009',
]

const PLACEHOLDER_SERIALS = [
  '',
  'to be filled by o.e.m.',
  'to be filled by oem',
  'default string',
  'none',
  'n/a',
  'na',
  'not applicable',
  'not specified',
  'not available',
  'unknown',
  'empty',
  'invalid',
  'oem',
  'o.e.m.',
  'system serial number',
  'base board serial number',
  'baseboard serial number',
  'serial number',
  'chassis serial number',
  'type2 - board serial number',
  '0123456789',
  '123456789',
  '1234567890',
  '0',
  '00000000',
  'xxxxxxxxxx',
  'standard',
]

export function parseSmbios(raw: Buffer): SmbiosFacts {
  const facts: SmbiosFacts = {
    systemUuid: null,
    boardManufacturer: null,
    boardProduct: null,
    boardSerial: null,
    processorId: null,
  }
  for (const { type, fields, strings } of structuresOf(raw)) {
    const stringAt = (offset: number) => strings[(fields[offset] ?? 0) - 1]?.trim() ?? null
    if (type === TYPE.system && fields.length >= 25) {
      facts.systemUuid ??= formatSmbiosUuid(fields.subarray(8, 24))
    } else if (type === TYPE.baseboard && facts.boardSerial === null) {
      facts.boardManufacturer = stringAt(4)
      facts.boardProduct = stringAt(5)
      facts.boardSerial = stringAt(7)
    } else if (type === TYPE.processor && fields.length >= 16) {
      facts.processorId ??= hexOf(fields.subarray(8, 16).toReversed())
    }
  }
  return facts
}

/** Null where the maker filled in nothing of its own: all its computers would be the same one. */
export function identityFromSmbios(facts: SmbiosFacts): string | null {
  const { systemUuid, boardSerial, boardManufacturer, boardProduct, processorId } = facts
  if (systemUuid && !PLACEHOLDER_UUIDS.includes(systemUuid)) return `uuid:${systemUuid}`
  if (boardSerial === null || isPlaceholderSerial(boardSerial)) return null
  return `board:${boardSerial}|${boardManufacturer ?? ''}|${boardProduct ?? ''}|cpu:${processorId ?? ''}`
}

function isPlaceholderSerial(serial: string): boolean {
  return PLACEHOLDER_SERIALS.includes(serial.toLowerCase()) || /^[0xf.\s-]+$/i.test(serial)
}

function* structuresOf(raw: Buffer): Generator<Structure> {
  if (raw.length < HEADER_BYTES) return
  let rest = raw.subarray(HEADER_BYTES, HEADER_BYTES + raw.readUInt32LE(4))
  while (rest.length >= SHORTEST_STRUCTURE) {
    const [type = TYPE.end, length = 0] = rest
    if (type === TYPE.end || length < SHORTEST_STRUCTURE || length > rest.length) return
    const terminator = rest.indexOf('\0\0', length)
    const stringsEnd = terminator < 0 ? rest.length : terminator
    const text = rest.toString('latin1', length, stringsEnd)
    yield { type, fields: rest.subarray(0, length), strings: text ? text.split('\0') : [] }
    rest = rest.subarray(stringsEnd + 2)
  }
}

/** The first three groups are stored with their lowest byte first. */
function formatSmbiosUuid(bytes: Uint8Array): string {
  const groups = [
    bytes.subarray(0, 4).toReversed(),
    bytes.subarray(4, 6).toReversed(),
    bytes.subarray(6, 8).toReversed(),
    bytes.subarray(8, 10),
    bytes.subarray(10, 16),
  ]
  return groups.map(hexOf).join('-')
}

function hexOf(bytes: Uint8Array): string {
  return Buffer.from(bytes).toString('hex').toUpperCase()
}
