import { isDateFormat } from 'numfmt'

interface Numerals {
  readonly digits: string
  /** The signs of tens, hundreds and thousands. */
  readonly units: string
}

/** By the number in a format's `[DBNum…]`: the everyday ones, and those of invoices. */
const NUMERALS: Readonly<Record<string, Numerals>> = {
  1: { digits: '〇一二三四五六七八九', units: '十百千' },
  2: { digits: '零壹贰叁肆伍陆柒捌玖', units: '拾佰仟' },
}

/** The text unchanged, unless its format asks for Chinese numerals. */
export function withChineseNumerals(text: string, pattern: string): string {
  const numerals = NUMERALS[/\[DBNum(\d)\]/i.exec(pattern)?.[1] ?? '']
  if (!numerals) return text
  if (isDateFormat(pattern)) {
    return text.replace(/\d+/g, (run) =>
      run.length > 2
        ? digitByDigit(run, numerals)
        : spoken(Number(run), numerals).replace(/^一十/, '十'),
    )
  }
  const amount = /General/i.test(pattern)
    ? text.replace(/\d+/, (whole) => spoken(Number(whole), numerals))
    : text
  return digitByDigit(amount, numerals)
}

function digitByDigit(text: string, { digits }: Numerals): string {
  return text.replace(/\d/g, (digit) => digits.charAt(Number(digit)))
}

/** With its units; one zero stands for all the places that are left out between two others. */
function spoken(value: number, numerals: Numerals): string {
  const { digits, units } = numerals
  const places = [
    [1e8, '亿'],
    [1e4, '万'],
    [1000, units.charAt(2)],
    [100, units.charAt(1)],
    [10, units.charAt(0)],
  ] as const
  const place = places.find(([size]) => value >= size)
  if (!place) return digits.charAt(value)
  const [size, unit] = place
  const head = spoken(Math.floor(value / size), numerals) + unit
  const rest = value % size
  if (rest === 0) return head
  return head + (rest < size / 10 ? digits.charAt(0) : '') + spoken(rest, numerals)
}
