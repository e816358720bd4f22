/** The document, or what became of it, is not what an export promises. */
export class ExportError extends Error {
  override readonly name = 'ExportError'
}

export function assertHtml(html: string): void {
  if (!html.trim()) throw new ExportError('导出页面必须是非空 HTML')
}

export function assertLabels(count: number): void {
  if (count === 0) throw new ExportError('导出页面里没有标签')
}
