/** Pictures travel inside every document and on every label. */
const LABEL_IMAGE_MAX_LENGTH = 64 * 1024
/** More than the longest label has. So few bytes can unpack to gigabytes. */
const LABEL_IMAGE_MAX_DOTS = 4_000_000

/** The Base64 of a PNG begins with that of its signature. */
const PNG_DATA_URL = /^data:image\/png;base64,(iVBORw0KGgo[A-Za-z0-9+/]*={0,2})$/
/** In Base64: the signature, then the size within the first chunk. */
const HEAD_LENGTH = 32
const SIZE_AT = 16

/** The address itself when a label may show it, else null. */
export function labelImageUrl(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > LABEL_IMAGE_MAX_LENGTH) return null
  const [, base64 = ''] = PNG_DATA_URL.exec(value) ?? []
  if (base64.length < HEAD_LENGTH) return null
  const head = Uint8Array.from(atob(base64.slice(0, HEAD_LENGTH)), (byte) => byte.charCodeAt(0))
  const size = new DataView(head.buffer, SIZE_AT)
  return size.getUint32(0) * size.getUint32(4) <= LABEL_IMAGE_MAX_DOTS ? value : null
}
