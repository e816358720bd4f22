/** The switch between the two modes of the upper pane. */
export const mode = {
  label: '界面模式',
  control: '打印控制',
  design: '模板设计',
  shortcut: (digit: number) => `Ctrl+${digit}`,
}
