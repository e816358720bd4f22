import { parse_zip as readArchive, type ParsingOptions, type WorkBook } from '@e965/xlsx'
import { escapeHtml } from '@/core/escapeHtml'
import { BUILT_IN_FORMATS } from '../formats/builtInFormats'
import { SHARED_TEXTS, withFirstRows, WORKSHEET } from './firstRows'
import { findHiddenRows } from './hiddenRows'
import { unzip, type ArchivePart } from './unzip'

declare module '@e965/xlsx' {
  /** Reads an archive that is unpacked already. */
  export function parse_zip(
    archive: {
      FullPaths: readonly string[]
      FileIndex: readonly { name: string; type: 2; content: Uint8Array }[]
    },
    options: ParsingOptions,
  ): WorkBook
}

/** Throws when the bytes are no whole workbook. */
export function readXlsx(bytes: Uint8Array, options: ParsingOptions): WorkBook {
  const parts = unzip(bytes).map(withBuiltInFormats)
  // The reader takes it as well, and a cell there may say that it stands a billion times.
  if (parts.some(({ path }) => path === 'content.xml')) throw new Error('The file is no workbook.')
  if (options.sheetRows) {
    const quick = readParts(withFirstRows(parts, options.sheetRows), options)
    // The reader leaves out a sheet that it fails on, such as one whose texts were cut too soon.
    if (quick.SheetNames.every((name) => quick.Sheets[name])) return quick
  }
  return readParts(parts, options)
}

function readParts(parts: readonly ArchivePart[], options: ParsingOptions): WorkBook {
  const plain = parts.map((part) => withExactResults(withPlainTexts(part)))
  const opened: Uint8Array[] = []
  const workbook = readArchive(
    {
      FullPaths: plain.map(({ path }) => path),
      FileIndex: plain.map(({ path, content }) => ({
        name: path,
        type: 2,
        get content() {
          if (WORKSHEET.test(path)) opened.push(content)
          return content
        },
      })),
    },
    options,
  )
  // Only the reader knows which part is the chosen sheet: that which it opens last.
  const [sheet, part] = [Object.values(workbook.Sheets)[0], opened.at(-1)]
  if (options.sheets !== undefined && sheet && part) sheet['!rows'] = findHiddenRows(part)
  return workbook
}

const STYLES = /^xl\/styles\.xml$/i
const FORMAT_LIST_START = /<(?:\w+:)?numFmts(?: [^>]*)?(?<!\/)>/
const STYLES_START = /<(?:\w+:)?styleSheet[^>]*>/

/** The reader takes formats only from the file. Ours go first, so that the file's own hold. */
function withBuiltInFormats(part: ArchivePart): ArchivePart {
  if (!STYLES.test(part.path)) return part
  const formats = Object.entries(BUILT_IN_FORMATS)
    .map(([id, pattern]) => `<numFmt numFmtId="${id}" formatCode="${escapeHtml(pattern)}"/>`)
    .join('')
  const xml = new TextDecoder().decode(part.content)
  const completed = FORMAT_LIST_START.test(xml)
    ? xml.replace(FORMAT_LIST_START, (start) => start + formats)
    : xml.replace(STYLES_START, (start) => `${start}<numFmts>${formats}</numFmts>`)
  return completed === xml ? part : { ...part, content: new TextEncoder().encode(completed) }
}

const FORMATS = /<rPr>.*?<\/rPr>|<rPr\/>|<rPh .*?<\/rPh>|<phoneticPr[^>]*>|<\/?r>|<t\/>/gs
const TEXT_BORDERS = /<\/t>\s*<t(?: [^>]*)?>/g
const EMPTY_TEXTS = /<((?:\w+:)?si)\s*\/>/g

/**
 * Some programs write every change of script within a cell as a format of its own, ten times as
 * long as the text. An empty text in its short form is none to the reader: every later one would
 * stand in the wrong cells.
 */
function withPlainTexts(part: ArchivePart): ArchivePart {
  if (!SHARED_TEXTS.test(part.path)) return part
  const xml = new TextDecoder().decode(part.content)
  const plain = xml
    .replaceAll(FORMATS, '')
    .replaceAll(TEXT_BORDERS, '')
    .replaceAll(EMPTY_TEXTS, '<$1></$1>')
  return { ...part, content: new TextEncoder().encode(plain) }
}

const ENTITY_START = '&'.charCodeAt(0)
const VALUES = /<(?:\w+:)?v(?: [^>]*)?>[^<]+/g

/** The reader takes the entities of a formula's result for text and reads that once more. */
function withExactResults(part: ArchivePart): ArchivePart {
  if (!WORKSHEET.test(part.path) || !part.content.includes(ENTITY_START)) return part
  const xml = new TextDecoder().decode(part.content)
  const exact = xml.replaceAll(VALUES, (value) => value.replaceAll('&amp;', '&amp;amp;'))
  return exact === xml ? part : { ...part, content: new TextEncoder().encode(exact) }
}
