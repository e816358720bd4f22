/** Checking printed labels with a scanner, at the printer. */
export const scanCheckText = {
  action: '扫码核对',
  title: '扫码核对本批标签',
  inputLabel: '扫码枪输入',
  hint: '请用扫码枪连续扫描，扫完一张会自动核对；按回车也可模拟扫码。',
  empty: '等待扫码',
  matched: (row: number, piece: number) => `通过：匹配第 ${row} 行第 ${piece} 张`,
  notInBatch: '不通过：这个条码不在本批',
  invalidFormat: '不通过：条码格式不对',
  duplicate: (row: number, piece: number) => `不通过：第 ${row} 行第 ${piece} 张已核对过`,
  summary: (checked: number, passed: number, failed: number) =>
    `已核对 ${checked} 张，通过 ${passed} 张，失败 ${failed} 张`,
  close: '完成核对',
} as const
