import type { Random } from '@/testing/seededRandom'

/** A row of a workbook. */
export interface Article {
  /** By header; absent where the workbook has no such column. */
  readonly texts: Readonly<Record<string, string>>
  /** Its UPC number with the 0 that a spreadsheet program may have dropped. */
  readonly upc: string | null
}

export const QUANTITY = '数量'

const KINDS = ['name', 'price', 'size', 'colour', 'code', 'cost'] as const
type Texts = Record<(typeof KINDS)[number], string>

/** The last calls his costs what the first calls his prices. */
const CUSTOMERS: readonly [Texts, ...Texts[]] = [
  { name: '品名', price: '价格', size: '尺码', colour: '颜色', code: '条码', cost: '成本' },
  { name: '商品名称', price: '零售价', size: '尺码', colour: '颜色', code: '条形码', cost: '进价' },
  { name: '品名', price: '吊牌价', size: '规格', colour: '色号', code: '条码', cost: '价格' },
]
const MORE_HEADERS = ['备注', '产地', '季节']

const ARTICLES = ['羽绒服', '衬衫', '女式加厚连帽羽绒服中长款', 'Cotton Shirt Long Sleeve'] as const

/** Each names, orders, lacks and adds columns in its own way. */
export function customerWorkbooks({ below, pick, some }: Random) {
  let articleCount = 0

  function article(): Texts {
    articleCount++
    return {
      name: pick(ARTICLES),
      price: below(20) === 0 ? '' : String(50 + below(3000)),
      size: pick(['M', 'XL', '175/96A'] as const),
      colour: pick(['黑', '藏青色', 'Navy'] as const),
      code: `SKU-${articleCount}`,
      cost: String(10 + below(40)),
    }
  }

  return (): { headers: string[]; articles: Article[] } => {
    const names = pick(CUSTOMERS)
    const kept = KINDS.filter(() => below(8) > 0)
    const added = MORE_HEADERS.filter(() => below(5) === 0)
    const headers = shuffled([...kept.map((kind) => names[kind]), QUANTITY, ...added])
    const [hasUpc, losesZeros] = [below(4) === 0, below(2) === 0]
    const articles = [0, ...some(2, () => 0)].map((): Article => {
      const texts = article()
      const upc = hasUpc ? withCheckDigit(`0${3600029000 + articleCount}`) : null
      const code = losesZeros ? upc?.slice(1) : upc
      const cells = { ...texts, code: code ?? texts.code }
      return {
        upc,
        texts: Object.fromEntries([
          ...kept.map((kind) => [names[kind], cells[kind]]),
          ...added.map((header) => [header, 'x']),
          [QUANTITY, String(1 + below(2))],
        ]),
      }
    })
    return { headers, articles }
  }

  function shuffled(headers: string[]): string[] {
    return headers
      .map((header) => ({ header, place: below(1000) }))
      .toSorted((one, other) => one.place - other.place)
      .map(({ header }) => header)
  }
}

function withCheckDigit(body: string): string {
  const sum = Array.from(body).reduce(
    (total, digit, index) => total + Number(digit) * (index % 2 === 0 ? 3 : 1),
    0,
  )
  return body + ((10 - (sum % 10)) % 10)
}
