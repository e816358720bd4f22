export const sheet = {
  printerMode: {
    sheetReadOnly:
      '这份资料由办公室下发，打印员账号不能修改这里。如果需要改动，请联系办公室修改后重新下发。',
    exportBlocked:
      '打印员账号不能导出资料。如果确实需要导出，请联系办公室在打印点设置里打开「允许导出」。',
    saveAsBlocked:
      '打印员账号不能另存或导出模板，资料和模板只保存在这台电脑的任务里。如果需要，请联系办公室。',
  },
}
