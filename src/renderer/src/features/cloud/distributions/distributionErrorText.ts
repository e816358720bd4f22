import { cloudDistributionErrorText } from '@/utils/errorMessages'
import { storageQuotaTexts } from '../content/contentTexts'

export function distributionErrorText(code: string, mode: 'manage' | 'publish' = 'manage'): string {
  if (code === 'STORAGE_QUOTA_EXCEEDED') return storageQuotaTexts.exceeded
  return cloudDistributionErrorText(code, mode)
}
