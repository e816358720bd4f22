import { createHash, randomUUID } from 'node:crypto'
import { isUnanswered } from '@/core/cloudRules/isUnanswered'
import type { PublishedPrintConfig } from '@contract/index'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'

/** Each packing of a template or a table notes when it was made. */
const PACKING_TIME = /"exportedAt": ?"[^"]*"/

/**
 * One order on its way to the print points. The service keeps the keys of a print configuration that
 * it does not know: there the order takes its id along, and is told from every other by it, however
 * alike they are.
 */
export class Publication {
  readonly #id = randomUUID()
  /** It was sent before, and may have arrived. */
  hasFailed = false
  /** The user has been told that it may have arrived. */
  isDoubtful = false

  marked<Content extends { printConfig: PublishedPrintConfig }>(content: Content): Content {
    return { ...content, printConfig: { ...content.printConfig, publicationId: this.#id } }
  }

  isIn(...published: { printConfig: PublishedPrintConfig }[]): boolean {
    return published.some(({ printConfig }) => printConfig.publicationId === this.#id)
  }
}

/** Whoever sends an order again after a failure, without a change, still means the same one. */
export class Publications {
  readonly #failed = new Map<string, Publication>()

  async run<Answer>(
    order: unknown,
    publish: (publication: Publication) => Promise<Answer>,
  ): Promise<Answer> {
    const publication = this.#takeFailed(order) ?? new Publication()
    try {
      return await publish(publication)
    } catch (error) {
      const code = errorCodeOf(error)
      // Who has been told that it is out means another one from now on.
      if (code !== 'ALREADY_PUBLISHED') this.#failed.set(digestOf(order), publication)
      publication.hasFailed = true
      publication.isDoubtful ||= code === 'MAYBE_PUBLISHED'
      const isStillOpen = publication.isDoubtful && isUnanswered(code)
      throw isStillOpen ? new CloudRequestError('MAYBE_PUBLISHED') : error
    }
  }

  #takeFailed(order: unknown): Publication | undefined {
    if (this.#failed.size === 0) return undefined
    const key = digestOf(order)
    const publication = this.#failed.get(key)
    this.#failed.delete(key)
    return publication
  }
}

function digestOf(order: unknown): string {
  const text = JSON.stringify(order, (_, value: unknown) =>
    typeof value === 'string' ? value.replace(PACKING_TIME, '') : value,
  )
  return createHash('sha256').update(text).digest('base64')
}
