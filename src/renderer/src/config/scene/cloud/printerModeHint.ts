export const printerModeHint = {
  main: '打印员账号：模板和资料由办公室下发，只需要填数量和打印',
  qtyLocked: '本打印点已关闭改数量；如需调整，请联系办公室。',
}
