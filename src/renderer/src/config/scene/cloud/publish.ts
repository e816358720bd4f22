import { recipients } from './distributions/recipients'

export const publish = {
  title: '发布任务',
  taskName: '任务名',
  taskNamePlaceholder: '例如：秋季订单第 2 批',
  template: '模板',
  targets: '发布给',
  printPoints: '打印点',
  printers: '指定打印员（可不选）',
  printersUnavailable: '当前账号只能按打印点发布；需要指定到个人时，请让管理员操作。',
  noPrintPoints: '还没有可用的打印点，请先让管理员在团队管理里新建。',
  idlePoints: (names: readonly string[]) =>
    `${names.join('、')}：${recipients.noPrinters}发布后没有人能打。`,
  eachWhole: (points: number, pieces: number | null) =>
    `${points} 个打印点都会收到整份任务，` +
    (pieces === null ? '各打一遍，' : `各打 ${pieces} 张，一共 ${points * pieces} 张，`) +
    '流水号也会重复。要分着打，请分开发布。',
  quantity: '预填数量',
  quantityCurrent: '沿用当前数量列',
  quantityBlank: '留空，由工厂填写',
  quantityCurrentHint: (pieces: number) => `当前合计 ${pieces} 张，发布后按现有数量打印。`,
  quantityBlankHint: '发布后数量列留空，由打印点现场填写。',
  blankBlocked: (pointNames: string) =>
    `${pointNames} 已关闭「允许改数量」，不能使用「留空，由工厂填写」。`,
  blankWithoutColumn:
    '没有指定数量列，工厂没有地方填数量。请先选择数量列，或改用「沿用当前数量列」。',
  templateEmpty: '这个模板还没有任何元素，打出来是空白标签。请先设计模板，或改选其他模板。',
  rangeEmpty: '打印范围里没有行，发布后打不出标签。请先勾选要打印的行，或修改打印范围。',
  unprintable: (reason: string) => `打印点打不出这样的标签，所以没有发出去。${reason}`,
  note: '版本说明',
  notePlaceholder: '可选，说明这次发布改了什么（最多 200 字）',
  chooseTarget: '请至少选择 1 个打印点。',
  nameRequired: '请填写任务名。',
  publishing: (percent: number) => `正在发布… ${percent}%`,
  submit: '发布',
  cancel: '取消',
  close: '关闭',
  success: (pointCount: number) => `已发布给 ${pointCount} 个打印点`,
  loading: '正在读取模板、打印点和打印员…',
  packFailed: '当前工程暂时不能发布，请确认工程里有模板和资料后再试。',
}
