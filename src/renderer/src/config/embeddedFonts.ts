export interface EmbeddedFont {
  /** The name under which documents store the font. */
  readonly family: string
  /** The name that font lists show. */
  readonly label: string
  readonly file: string
  readonly format: 'opentype' | 'truetype'
  readonly weight: string
  /** Names of an installed copy of the same font. */
  readonly systemAliases: readonly string[]
}

/** The folder lies beside the pages. */
export const EMBEDDED_FONTS_DIR = 'fonts'

/** New texts have this font. */
export const defaultEmbeddedFontFamily = 'Source Han Sans CN'

/** These ship with the program, so that a label prints alike on every computer. */
export const embeddedFonts: readonly EmbeddedFont[] = [
  {
    family: defaultEmbeddedFontFamily,
    label: '思源黑体',
    file: 'NotoSansSC-VF.otf',
    format: 'opentype',
    weight: '100 900',
    systemAliases: ['Noto Sans SC', 'Noto Sans CJK SC', 'Source Han Sans SC'],
  },
  {
    family: 'Lorvane锐线体2.0',
    label: 'Lorvane锐线体',
    file: 'QOVELT-2.0.ttf',
    format: 'truetype',
    weight: '400',
    systemAliases: ['QOVELT-GBK'],
  },
]

export function isEmbeddedFont(family: string): boolean {
  return embeddedFonts.some((font) => font.family === family)
}

export function isEmbeddedFontAlias(family: string): boolean {
  return embeddedFonts.some((font) => font.family === family || font.systemAliases.includes(family))
}
