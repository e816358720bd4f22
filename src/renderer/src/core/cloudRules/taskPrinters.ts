import type { PrintPoint, TaskAssignment } from '@contract/index'

interface ActivePrinter {
  readonly id: string
  readonly printPointId: string | null
}

/** Who can print a task now. One that names an operator stays at the print point that he has left. */
export function printersOfTask<Printer extends ActivePrinter>(
  assignments: readonly Pick<TaskAssignment, 'printPointId' | 'userId'>[],
  activePrinters: readonly Printer[],
): Printer[] {
  return activePrinters.filter((printer) =>
    assignments.some(
      ({ printPointId, userId }) =>
        printPointId === printer.printPointId && (userId === null || userId === printer.id),
    ),
  )
}

export function activePrintersAt(points: readonly PrintPoint[]): ActivePrinter[] {
  return points.flatMap(({ id: printPointId, printers = [] }) =>
    printers.filter(({ status }) => status === 'active').map(({ id }) => ({ id, printPointId })),
  )
}
