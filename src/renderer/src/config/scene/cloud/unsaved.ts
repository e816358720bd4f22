/** The question before an edited form of a dialog goes. */
export const unsaved = {
  title: '放弃未保存的修改？',
  body: '这里的修改还没有保存，离开后会丢失。',
  leave: '放弃修改',
  stay: '继续编辑',
}
