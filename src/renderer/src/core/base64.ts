/** A longer list of arguments would overflow the stack. */
const CHUNK_BYTES = 0x8000

export function toBase64(bytes: readonly number[] | Uint8Array): string {
  let characters = ''
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES) {
    characters += String.fromCharCode(...bytes.slice(start, start + CHUNK_BYTES))
  }
  return btoa(characters)
}

/** Throws for text that is not Base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0))
}
