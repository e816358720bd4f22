import { ref, watch } from 'vue'
import type { CloudActionOutcome } from '@/stores/cloud/cloudCalls'
import { useProjectStore } from '@/stores/project/projectStore'

/** A banner's switch to the newest revision: its question, its wait and its refusal. */
export function useConfirmedSwitch(isOffered: () => boolean) {
  const project = useProjectStore()
  const confirming = ref(false)
  const switching = ref(false)
  const error = ref('')

  function ask(): void {
    error.value = ''
    confirming.value = true
  }

  async function run(switchOver: () => Promise<CloudActionOutcome>): Promise<void> {
    if (!isOffered() || switching.value) return
    switching.value = true
    error.value = ''
    try {
      const outcome = await switchOver()
      if (outcome.ok) confirming.value = false
      else if (outcome.message === null) return
      else if (isOffered()) error.value = outcome.message
      // A copy that was saved first has left the cloud, and the banner has gone with that.
      else project.showTransientNotice(outcome.message)
    } finally {
      switching.value = false
    }
  }

  // Neither may come up again with the next revision, or with another project.
  watch([isOffered, () => project.loadGeneration], () => {
    confirming.value = false
    error.value = ''
  })

  return { confirming, switching, error, ask, run }
}
