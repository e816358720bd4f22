import type { ErrorCode, RouteId } from '@contract/index'

/** "before" and "after": whether the service has done the request's work by then. */
type Moment = 'before' | 'after'

export interface Fault {
  /** Hangs up without an answer. The browser sends a GET on a kept connection once more. */
  cut?: Moment
  /** Holds the request until the disturbance ends. */
  stall?: Moment
  /** The request arrives twice, one after the other, and this one's answer comes back. */
  twice?: 'first' | 'second'
  /** The work is done at once; its answer comes this late. */
  delayMs?: number
  /** Instead of the work: the contract's error body with its status. */
  refuse?: ErrorCode
  details?: Record<string, unknown>
  /** Instead of the work: this status (200 when only a body is given) and body. Texts go as they are. */
  status?: number
  body?: unknown
  /** Changes the true answer, after it has passed the contract. Files come as bytes. */
  // oxlint-disable-next-line typescript/no-explicit-any -- whatever the route answers
  rewrite?: (answer: any) => unknown
  /** How many requests it hits; all of them when absent. */
  times?: number
}

export interface Disturbance {
  /** The first request has come to the moment of the fault. */
  readonly reached: Promise<void>
  /** Lets stalled requests go on, and leaves later ones alone. */
  end: () => void
}

export class ActiveFault implements Disturbance {
  readonly reached: Promise<void>
  readonly ended: Promise<void>
  reach = () => {}
  #release = () => {}
  #left: number

  constructor(
    readonly route: RouteId | '*',
    readonly fault: Fault,
  ) {
    this.#left = fault.times ?? Infinity
    this.reached = new Promise((resolve) => (this.reach = resolve))
    this.ended = new Promise((resolve) => (this.#release = resolve))
  }

  takes(route: RouteId): boolean {
    return (this.route === '*' || this.route === route) && this.#left-- > 0
  }

  readonly end = () => {
    this.#left = 0
    this.#release()
  }

  /** Answers whether the connection is to be cut at this moment. */
  async meet(moment: Moment): Promise<boolean> {
    const { cut, stall, delayMs } = this.fault
    if ((cut ?? stall ?? 'after') === moment) this.reach()
    if (stall === moment) await this.ended
    if (moment === 'after' && delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs))
    return cut === moment
  }
}
