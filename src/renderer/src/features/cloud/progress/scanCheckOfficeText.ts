/**
 * Holds the wording for scan checks: 3 passed of 5 checked reads 3/5 通过.
 */
export const scanCheckOfficeText = {
  column: '扫码核对',
  none: '未核对',
  summary: (passed: number, checked: number) => `${passed}/${checked} 通过`,
  failureReason: {
    'not-in-batch': '不在本批',
    'invalid-format': '格式不对',
    duplicate: '重复扫描',
  },
}
