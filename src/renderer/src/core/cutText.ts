/**
 * At most `maxLength` UTF-16 units, as the cloud and spreadsheet programs count. A rare Chinese
 * character or an emoji takes two, and its first half alone can be written into no file.
 */
export function cutText(text: string, maxLength: number): string {
  return text.slice(0, maxLength).replace(/\p{Surrogate}$/u, '')
}
