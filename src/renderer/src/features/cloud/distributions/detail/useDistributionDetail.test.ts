import { expect, it, vi } from 'vitest'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import { distributionErrorText } from '../distributionErrorText'
import { useDistributionDetail } from './useDistributionDetail'

it.each(['recipients', 'limits'] as const)(
  'begins a change of the %s with what colleagues have made of them, or not at all',
  async (panel) => {
    let answer: CloudResult<object> = ok({ recipients: ['first'] })
    const distributions = { get: async () => answer, listPrintPoints: async () => ok([]) }
    vi.stubGlobal('api', { cloud: { distributions } })
    const changes = useDistributionDetail('id', () => {})
    await expect.poll(() => changes.detail.value).toEqual({ recipients: ['first'] })

    answer = fail('NETWORK_OFFLINE')
    await changes.openPanel(panel)
    expect([changes.panel.value, changes.error.value]).toEqual([
      null,
      distributionErrorText('NETWORK_OFFLINE'),
    ])
    answer = ok({ recipients: ['first', 'second'] })
    await changes.openPanel(panel)
    expect([changes.panel.value, changes.detail.value, changes.error.value]).toEqual([
      panel,
      { recipients: ['first', 'second'] },
      '',
    ])
  },
)
