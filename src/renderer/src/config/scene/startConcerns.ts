interface CutPlace {
  readonly elementName: string
  readonly rowNumber: number
  readonly detail: string
}

/** Another column than the one that an element was bound to. */
interface OtherColumn {
  readonly elementName: string
  readonly wanted: string
  readonly key: string
  readonly name: string
  /** A content that would be printed; may be empty. */
  readonly example: string
  /** The letter of the column that has the wanted name now. */
  readonly elsewhere: string | null
}

const columnOf = (key: string, name: string) => (name.trim() ? `${key} 列「${name}」` : `${key} 列`)
const exampleOf = (example: string) => (example ? `，例如「${example}」` : '')

/** What is asked before a print, each with what would come out and what to do. */
export const startConcerns = {
  cutContent: (places: readonly CutPlace[], hidden: number, advice: string) =>
    [
      '有内容打不完整：',
      ...places.map(
        ({ elementName, rowNumber, detail }) =>
          `第 ${rowNumber} 行的「${elementName}」：${detail}。`,
      ),
      hidden > 0 ? `另外还有 ${hidden} 处。` : '',
      advice,
    ]
      .filter((line) => line !== '')
      .join('\n'),
  adjustAdvice: '请到「模板设计」调整位置、大小，或改标签尺寸；确实要这样打就继续。',
  adjust: '去调整',
  columnUnbound: (elementName: string) =>
    `「${elementName}」还没有选数据列，标签上这个位置没有数据。`,
  columnLost: (elementName: string, wanted: string) =>
    `「${elementName}」要打的列「${wanted}」不在表格里，标签上这个位置没有数据。`,
  columnReplaced: ({ elementName, wanted, key, name, example }: OtherColumn) =>
    `「${elementName}」要打的列「${wanted}」不在表格里，会改打 ${columnOf(key, name)}${exampleOf(example)}。`,
  /** Where the letter is the rule. */
  letterHasOther: ({ elementName, wanted, key, name, example, elsewhere }: OtherColumn) =>
    `「${elementName}」打的是 ${columnOf(key, name)}${exampleOf(example)}；选它的时候，这一列是「${wanted}」${elsewhere ? `，现在「${wanted}」在 ${elsewhere} 列` : ''}。`,
  chooseAdvice: '请点「去绑定」选一列；确实要这样打就继续。',
  bindAdvice: '请点「去绑定」重新选列，或把表头改回来；确实要这样打就继续。',
  lostZeros: (element: string, count: number, row: number, printed: string, whole: string) =>
    `「${element}」有 ${count} 个号码少一位，末位又正好是校验位，很可能在 Excel 里丢了开头的 0。照现在打，第 ${row} 行会打成 ${printed}，扫出来可能是别的商品；补上 0 是 ${whole}。`,
  roundedCodes: (element: string, count: number, row: number, printed: string) =>
    `「${element}」有 ${count} 个号码被 Excel 缩写了，后面的数字已经丢了。照现在打，第 ${row} 行扫出来是 ${printed}。请改为导入原来的 xlsx 文件，或者把号码重新填好。`,
  putZerosBack: '补上开头的 0',
  printOthers: '不打这些行',
  stoppedJob: (missingTemplates: readonly string[]) =>
    missingTemplates.length === 0
      ? '上次打到一半停了。'
      : `上次打到一半停了，「${missingTemplates.join('、')}」还没有打完。`,
  printRest: '只打剩下的',
  printFromFirst: '从第一张重新打',
  /** For a print operator, who cannot mend the template. */
  officeAdvice: '请先联系办公室更新模板，再开始打印。',
}
