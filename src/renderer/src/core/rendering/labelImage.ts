/** Pictures travel inside every document and on every label. */
const LABEL_IMAGE_MAX_LENGTH = 64 * 1024

/** The Base64 of a PNG begins with that of its signature. */
const PNG_DATA_URL = /^data:image\/png;base64,iVBORw0KGgo[A-Za-z0-9+/]*={0,2}$/

/** The address itself when a label may show it, else null. */
export function labelImageUrl(value: unknown): string | null {
  return typeof value === 'string' &&
    value.length <= LABEL_IMAGE_MAX_LENGTH &&
    PNG_DATA_URL.test(value)
    ? value
    : null
}
