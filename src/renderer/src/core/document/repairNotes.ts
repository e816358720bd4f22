/**
 * What a read repaired, in the words of a failed read's messages. The user's warnings are found by
 * these beginnings and parts, so both stand here.
 */
export const repairNotes = {
  sheetMissing: 'sheet 缺失，已补为空表格',
  templatesMissing: 'templates 缺失，已补为空白模板',
  templatesEmpty: 'templates 为空，已创建空白模板',
  activeTemplateInvalid: 'activeTemplateId 无效，已选择第一个模板',
  elementDropped: (path: string) => `${path}.type 缺失，已丢弃该元素`,
  qrcodeSquared: (name: string) => `二维码「${name}」宽高不等，已调整为正方形`,
}

export interface TemplateRecovery {
  /** The file had a list of templates with nothing in it. */
  blankTemplateCreated: boolean
  activeTemplateRepaired: boolean
}

export function warningsFor(notes: readonly string[]): string[] {
  const dropped = notes.filter((note) => note.includes('已丢弃该元素')).length
  const warnings: [boolean, string][] = [
    [hasNote(notes, 'sheet 缺失'), '部分内容缺失，已补为空表格。'],
    [hasNote(notes, 'templates 缺失'), '部分内容缺失，已补为空白模板。'],
    [dropped > 0, `有 ${dropped} 个元素无法识别，已跳过。`],
    [notes.some((note) => note.includes('已调整为正方形')), '二维码已调整为正方形。'],
  ]
  return warnings.filter(([applies]) => applies).map(([, warning]) => warning)
}

export function templateRecoveryFor(notes: readonly string[]): TemplateRecovery {
  return {
    blankTemplateCreated: hasNote(notes, 'templates 为空'),
    activeTemplateRepaired: hasNote(notes, 'activeTemplateId 无效'),
  }
}

function hasNote(notes: readonly string[], beginning: string): boolean {
  return notes.some((note) => note.startsWith(beginning))
}
