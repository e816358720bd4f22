/** What the designer's edits are called in the undo history and in its menus, and what it answers to bad input. */
export const designerOperationTexts = {
  deleteElements: '删除元素',
  duplicateElements: '复制元素',
  pasteElements: '粘贴元素',
  finitePosition: '元素坐标必须是有效数字，请重新输入。',
  more: '更多',
  contextMenu: {
    label: '元素操作菜单',
    entries: {
      cut: { label: '剪切', shortcut: 'Ctrl+X' },
      copy: { label: '复制', shortcut: 'Ctrl+C' },
      paste: { label: '粘贴', shortcut: 'Ctrl+V' },
      duplicate: { label: '原位复制', shortcut: 'Ctrl+D' },
      remove: { label: '删除', shortcut: 'Delete' },
      moveUp: { label: '上移一层', shortcut: 'Ctrl+]' },
      moveDown: { label: '下移一层', shortcut: 'Ctrl+[' },
      moveToTop: { label: '置于顶层', shortcut: 'Ctrl+Shift+]' },
      moveToBottom: { label: '置于底层', shortcut: 'Ctrl+Shift+[' },
      selectAll: { label: '全选', shortcut: 'Ctrl+A' },
    },
  },
} as const
