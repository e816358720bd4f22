/** Both windows load the same page; the address says which of them it is. */
export function isPreviewPage(hash: string): boolean {
  return /^#?\/?preview$/.test(hash)
}
