export const controlBarTask = {
  label: '任务',
  choose: '选择任务',
  hint: '打开专业版任务列表',
  newDot: '有新任务',
}
