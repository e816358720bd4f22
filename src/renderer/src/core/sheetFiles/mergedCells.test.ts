/*
 * Checks how `fillMergedCells` repeats merged cells in copied text, and when it must leave them
 * blank and report a doubt. Each case pairs the plain text with its markup, and the one assertion
 * block at the end runs them all. Two helpers build that markup: `calc` names LibreOffice, so the
 * shown rows are taken from the RTF heights, while `withHeights` gives no RTF, so they are worked
 * out from the heights in the HTML.
 */
import { expect, it } from 'vitest'
import { fillMergedCells } from './mergedCells'

interface Copy {
  /**
   * Ends the title "repeats a merged cell …", which is why some begin with "not".
   */
  readonly name: string
  /**
   * Rows are parted by line breaks and cells by `|`; a covered cell is blank.
   */
  readonly lines: string
  readonly html: string
  /**
   * Needed for LibreOffice copies only: a height of 0 stands for a hidden row.
   */
  readonly rtf?: string
  /**
   * Written like `lines`, and equal to it where nothing may be repeated.
   */
  readonly filled: string
  readonly isUnsure?: boolean
}

/** As LibreOffice Calc copies it, the rows of the sheet with their heights beside it. */
const calc = (rows: string, heights: string) => ({
  html: `<meta name="generator" content="LibreOffice 7.4.7.2 (Linux)"/><table><colgroup span="4" width="89"></colgroup>${rows}</table>`,
  rtf: heights.replaceAll(/\d+/g, String.raw`\trowd\trgaph30\trrh$&\clvertalb\row`),
})

/** As programs copy it that tell the height of each row. */
const withHeights = (rows: string) => ({
  html: `<style><!-- td {padding:0} --></style><table width=288><!--StartFragment--> <col width=72 span=4>${rows}
 <![if supportMisalignedColumns]> <tr height=0 style='display:none'> <td width=72></td> </tr> <![endif]><!--EndFragment--></table>`,
})

/**
 * In the second case the heights 256 0 256 0 256 256 put the four shown rows at 0, 2, 4 and 5 of
 * the sheet. A1 covers three rows from 0, so it ends before 3: the line at 2 gets A1, the one at 4
 * does not. The markup alone would have counted that line in, hence the doubt.
 */
const copies: Copy[] = [
  {
    name: 'below a title, beside a hidden column, but for the quantity',
    lines:
      '订单||||\n款号|进价|零售价|尺码|数量\nA1|80|1,200.00|S|5\n|80||M|\n|80||L|\nA2|80|59.00|均码|1',
    ...calc(
      `<tr><td colspan=5 height="18">订单</td></tr>
      <tr><td height="18">款号</td><td>零售价</td><td>尺码</td><td>数量</td></tr>
      <tr><td rowspan=3 height="53">A1</td><td rowspan=3 sdnum="1033;0;#,##0.00">1,200.00</td><td>S</td><td rowspan=3>5</td></tr>
      <tr><td>M</td></tr><tr><td>L</td></tr>
      <tr><td height="18">A2</td><td>59.00</td><td>均码</td><td>1</td></tr>
      <tr><td height="18"><br></td><td><br></td><td><br></td><td><br></td></tr>`,
      '256 256 256 256 256 256 256',
    ),
    filled:
      '订单||||\n款号|进价|零售价|尺码|数量\nA1|80|1,200.00|S|5\nA1|80|1,200.00|M|\nA1|80|1,200.00|L|\nA2|80|59.00|均码|1',
  },
  {
    name: 'for its own rows only, where a filter hides the second row of one and the first of another',
    lines: 'A1|S\n|L\n|M\n|L',
    ...calc(
      `<tr><td rowspan=3 height="36">A1</td><td>S</td></tr><tr><td>L</td></tr><tr><td>M</td></tr><tr><td>L</td></tr>`,
      '256 0 256 0 256 256',
    ),
    filled: 'A1|S\nA1|L\n|M\n|L',
    isUnsure: true,
  },
  {
    name: 'not where two columns have its text, of which one is hidden',
    lines: 'A1|59|59|S\n|59||M',
    ...calc(
      `<tr><td rowspan=2 height="36">A1</td><td rowspan=2>59</td><td>S</td></tr><tr><td>M</td></tr>`,
      '256 256',
    ),
    filled: 'A1|59|59|S\nA1|59||M',
    isUnsure: true,
  },
  {
    name: 'not where a row that was hidden by hand is in the text alone',
    lines: 'A1|S\n|M\n|M',
    ...calc(`<tr><td rowspan=3 height="36">A1</td><td>S</td></tr><tr><td>M</td></tr>`, '256 0 256'),
    filled: 'A1|S\n|M\n|M',
    isUnsure: true,
  },
  {
    name: 'within another one, whatever stands in the markup',
    lines: '图|款号|颜色|尺码\n|M&S "1"|深 红|S\n|||M\n|||L\n|||\n',
    ...withHeights(`
 <tr height=20 style='height:15.0pt'>
  <td height=20 style='height:15.0pt'>图</td>
  <td>款号</td> <td>颜色</td> <td>尺码</td>
 </tr>
 <tr height=21 style='height:15.6pt'>
  <td rowspan=4 height=83 style='height:62.4pt'><!--[if gte vml 1]><v:shape>图片</v:shape><![endif]--><span><table><tr><td height=83></td></tr></table></span></td>
  <td rowspan=4 x:fmla="IF(A1>0,1,2)">M&amp;S &quot;1&quot;</td>
  <td rowspan=2>深<br>
    红</td>
  <td>S</td>
 </tr>
 <tr height=21 style='height:15.6pt'> <td height=21>M</td> </tr>
 <tr height=21 style='height:15.6pt'> <td height=21>&nbsp;</td> <td>L</td> </tr>
 <tr height=21 style='height:15.6pt'> <td height=21></td> <td></td> </tr>`),
    filled: '图|款号|颜色|尺码\n|M&S "1"|深 红|S\n|M&S "1"|深 红|M\n|M&S "1"||L\n|||\n',
  },
  {
    name: 'not where its height shows that a filter hides some of its rows',
    lines: 'A1|S\n|M\n|L',
    ...withHeights(
      `<tr height=20><td rowspan=3 height=20>A1</td><td>S</td></tr><tr height=20><td>M</td></tr><tr height=20><td>L</td></tr>`,
    ),
    filled: 'A1|S\n|M\n|L',
    isUnsure: true,
  },
  {
    name: 'not beside a column that does not tell whether rows are hidden',
    lines: '1|A1|S\n2||M\n合计||',
    ...withHeights(
      `<tr height=20><td height=20>1</td><td rowspan=2>A1</td><td>S</td></tr><tr height=20><td height=20>2</td><td>M</td></tr><tr height=20><td height=20>合计</td><td></td><td></td></tr>`,
    ),
    filled: '1|A1|S\n2||M\n合计||',
    isUnsure: true,
  },
]

it.each(copies)('repeats a merged cell $name', (copy) => {
  const { lines, html, rtf = '', filled, isUnsure = false } = copy
  // Empty fields are kept, so `|80||M|` gives five cells and the columns stay aligned.
  const table = lines.split('\n').map((line) => line.split('|'))
  // The second line is searched because the only case with a quantity has a title above its
  // header. Elsewhere this is -1, which bars no column.
  const quantity = table[1]?.indexOf('数量')
  // In the first case column 4 is refused, so the 5 stays in its first row alone, and that refusal
  // must not count as a doubt.
  const result = fillMergedCells(table, { html, rtf }, (_, column) => column !== quantity)
  expect(result.lines.map((line) => line.join('|')).join('\n')).toBe(filled)
  expect(result.isUnsure).toBe(isUnsure)
})
