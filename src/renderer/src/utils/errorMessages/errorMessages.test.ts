/*
 * Checks which text a user gets for a failed print, a failed Excel import or a refused cloud
 * request. The functions under test choose among prepared texts, so most cases compare the choice
 * with an exported text or builder; literal sentences stand where the wording itself is to be
 * fixed.
 */
import { describe, expect, it } from 'vitest'
import {
  CLOUD_ERROR_TEXTS,
  CLOUD_GENERIC_ERROR,
  cloudDistributionErrorText,
  cloudDistributionPublishFailed,
  cloudErrorText,
  cloudPermissionErrorText,
  cloudSharedTemplateOpenErrorText,
  describeExcelImportFailure,
  excelFileEncrypted,
  excelImportFailed,
  printBatchSubmissionFailed,
  printFailureMessage,
} from './index'

describe('a failed print batch', () => {
  const message = printBatchSubmissionFailed('TSC')

  // Only a reason that a user can read is added to the message. The technical one is dropped, and
  // a reason equal to the message is not said twice.
  it.each([
    { name: 'without a reason', reason: null, text: message },
    { name: 'with a technical reason', reason: 'Access denied (0x5).', text: message },
    {
      name: 'with a reason that users can read',
      reason: 'TSC 缺纸',
      text: `${message}系统给出的原因是：TSC 缺纸`,
    },
    { name: 'whose reason is the message itself', reason: message, text: message },
  ])('$name', ({ reason, text }) => expect(printFailureMessage(reason, 'TSC')).toBe(text))
})

// The word password decides, whatever its case: both spellings lead to the text for an encrypted
// file, and "Bad zip" to the general import failure.
it.each([
  { thrown: new Error('File is PASSWORD-protected'), text: excelFileEncrypted('a.xlsx') },
  { thrown: new Error('Password required'), text: excelFileEncrypted('a.xlsx') },
  { thrown: new Error('Bad zip'), text: excelImportFailed('a.xlsx') },
])('tells a protected workbook from a broken one: $thrown.message', ({ thrown, text }) =>
  expect(describeExcelImportFailure('a.xlsx', thrown)).toBe(text),
)

// Looks for a fragment of the fitting advice, so the rest of the sentence can be reworded freely.
// The fallback about an unstable network contains neither fragment.
it.each([
  ['LOGIN_NAME_TAKEN', '换一个账号名后缀'],
  ['QUOTA_ACCOUNTS', '上限'],
])('does not blame the network for a new member refused with %s', (code, advice) =>
  expect(cloudPermissionErrorText(code)).toContain(advice),
)

// QUOTA_ACCOUNTS serves as an unknown code here because its text belongs to the permission table,
// which cloudErrorText does not consult. INTERNAL_ERROR has no entry in the distribution or the
// common table, so it shows the fallback of each mode.
describe('cloud error texts', () => {
  // The texts are computed while the table is built, before any case runs. An error thrown there
  // would stop the whole file from being collected instead of failing one case.
  it.each([
    {
      name: 'a context has its own text',
      text: cloudErrorText('NETWORK_OFFLINE', 'task'),
      expected: '这个任务还没下载到本机，请联网后点「立即同步」。',
    },
    {
      name: 'other contexts keep the common text',
      text: cloudErrorText('NETWORK_OFFLINE', 'password'),
      expected: '连不上专业版服务器。请检查这台电脑能不能上网，再试一次。',
    },
    {
      name: 'an unknown code is answered in general terms',
      text: cloudErrorText('QUOTA_ACCOUNTS', 'login'),
      expected:
        '专业版服务器暂时出了问题，请过几分钟再试。一直不行请点「帮助 → 导出诊断信息」，把生成的文件发给我们。',
    },
    {
      name: 'managing a distribution falls back to the common texts',
      text: cloudDistributionErrorText('INTERNAL_ERROR'),
      expected: CLOUD_GENERIC_ERROR,
    },
    {
      name: 'publishing a distribution says that nothing was published',
      text: cloudDistributionErrorText('INTERNAL_ERROR', 'publish'),
      expected: cloudDistributionPublishFailed,
    },
    {
      name: 'opening a shared template falls back to the common texts',
      text: cloudSharedTemplateOpenErrorText('TOKEN_EXPIRED'),
      expected: CLOUD_ERROR_TEXTS.TOKEN_EXPIRED,
    },
  ])('$name', ({ text, expected }) => expect(text).toBe(expected))
})
