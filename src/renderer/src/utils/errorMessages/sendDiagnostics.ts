import { supportParty } from '@/config/scene'

/** The last sentence of an advice text that has no further step for the user. */
export const sendDiagnostics = `请点「帮助 → 导出诊断信息」，把生成的文件发给${supportParty}。`
