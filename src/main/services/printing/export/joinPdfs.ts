import { createHash } from 'node:crypto'
import {
  PDFArray,
  PDFDict,
  PDFDocument,
  PDFName,
  PDFNumber,
  PDFPageTree,
  PDFRawStream,
  PDFRef,
  PDFStream,
  type PDFContext,
  type PDFObject,
} from '@cantoo/pdf-lib'
import { inspectPdf, type PdfInspection } from './inspectPdf'

export interface JoinedPdf {
  pdf: Uint8Array
  inspection: PdfInspection
}

/** The pages of all files in one, which holds only once what they share: glyphs and pictures. */
export async function joinPdfs(files: readonly Uint8Array[]): Promise<JoinedPdf> {
  const whole = await PDFDocument.create({ updateMetadata: false })
  for (const file of files) {
    const part = await PDFDocument.load(file, { parseSpeed: Infinity, updateMetadata: false })
    whole.setTitle(part.getTitle() ?? '')
    await appendPages(whole, part)
  }
  // A picture equals another only once their colour profiles are the same one.
  while (mergeEqualStreams(whole.context));
  // The inspection, like many a reader, finds no pages among compressed objects.
  const pdf = await whole.save({ useObjectStreams: false, objectsPerTick: Infinity })
  return { pdf, inspection: inspectPdf(Buffer.from(pdf.buffer, pdf.byteOffset, pdf.length)) }
}

/** As a branch of their own: in one long list each page takes longer to add than the one before. */
async function appendPages(whole: PDFDocument, part: PDFDocument): Promise<void> {
  const { context, catalog } = whole
  const root = catalog.Pages()
  const branch = PDFPageTree.withContext(context, catalog.get(PDFName.of('Pages')) as PDFRef)
  const branchRef = context.register(branch)
  const pages = await whole.copyPages(part, part.getPageIndices())
  for (const { node, ref } of pages) {
    node.setParent(branchRef)
    branch.pushTreeNode(ref)
  }
  branch.set(PDFName.of('Count'), PDFNumber.of(pages.length))
  root.pushTreeNode(branchRef)
  root.set(PDFName.of('Count'), PDFNumber.of(root.Count().asNumber() + pages.length))
}

/** False when there was nothing to merge. */
function mergeEqualStreams(context: PDFContext): boolean {
  const firstOfKind = new Map<string, PDFRef>()
  const replacements = new Map<PDFRef, PDFRef>()
  for (const [ref, object] of context.enumerateIndirectObjects()) {
    if (!(object instanceof PDFRawStream)) continue
    const digest = createHash('sha256').update(object.contents).digest('hex')
    const kind = `${digest} ${object.dict.toString()}`
    const first = firstOfKind.get(kind)
    if (first) replacements.set(ref, first)
    else firstOfKind.set(kind, ref)
  }
  for (const ref of replacements.keys()) context.delete(ref)
  for (const [, object] of context.enumerateIndirectObjects()) replaceRefs(object, replacements)
  return replacements.size > 0
}

function replaceRefs(object: PDFObject, replacements: ReadonlyMap<PDFRef, PDFRef>): void {
  const replaced = (value: PDFObject) => {
    if (value instanceof PDFRef) return replacements.get(value)
    replaceRefs(value, replacements)
    return undefined
  }
  if (object instanceof PDFStream) replaceRefs(object.dict, replacements)
  if (object instanceof PDFDict) {
    for (const [name, value] of object.entries()) {
      const other = replaced(value)
      if (other) object.set(name, other)
    }
  }
  if (object instanceof PDFArray) {
    for (const [index, value] of object.asArray().entries()) {
      const other = replaced(value)
      if (other) object.set(index, other)
    }
  }
}
