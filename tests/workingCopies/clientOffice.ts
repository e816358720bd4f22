/*
 * Plays an office that publishes an order and then revises it at random through a test client.
 * `order.rows` is the model that callers can compare with, and `rowIds` runs parallel to it;
 * `content` joins both into the project that is sent. `publishFirst` has to come before `revise`,
 * because it sets the id, and for a task the link, that a revision refers to.
 */
import type { PublisherLink } from '@bridge/cloud/publishRecords'
import type { Project } from '@/core/document/records'
import type { Random } from '@/testing/seededRandom'
import { distributionRequest, revisionRequest, taskRequest, valueOf } from '../cloud/cloudSteps'
import type { TestClient } from '../cloud/useClient'
import { numberedProject } from './numberedProject'
import type { OfficeOrder } from './orderModel'
import type { Office, OpenOffice, OrderRef, OrderWay } from './randomOrder'

export const LIMITS = { allowQtyEdit: true, allowCellEdit: false, allowExport: true }

/** An office that sends its requests without a program. */
export function clientOffice(office: Pick<TestClient, 'publish' | 'distributions'>): OpenOffice {
  return (random, way) => openDesk(office, random, way)
}

function openDesk(
  office: Pick<TestClient, 'publish' | 'distributions'>,
  random: Random,
  { kind, qtyMode, seed }: OrderWay,
): Office {
  // `change` writes into this project, so altered columns and template widths carry over into all
  // later revisions.
  const base = numberedProject()
  const order: OfficeOrder = { rows: [] }
  const name = `${seed}-${crypto.randomUUID().slice(0, 8)}`
  let count = 0
  let link: PublisherLink | null = null
  let id = ''
  let revision = 1
  // Texts and row ids draw on the same counter, so no number is used twice: with seed 7 the first
  // row gets the text K7-1 and the id r2.
  const newText = () => `K${seed}-${++count}`
  let rowIds: string[] = []

  function addRow(): void {
    const place = random.below(order.rows.length + 1)
    const text = newText()
    const quantity = qtyMode === 'blank' ? null : random.below(12)
    order.rows.splice(place, 0, { text, name: text, quantity })
    rowIds.splice(place, 0, `r${++count}`)
  }

  function content(): Project {
    const rows = order.rows.map(({ text, name: article, quantity }, index) => ({
      id: rowIds[index]!,
      checked: true,
      cells: [article, text, `${quantity ?? ''}`, ...base.sheet.columns.slice(3).map(() => '')],
    }))
    return { ...base, sheet: { ...base.sheet, rows } }
  }

  async function publishFirst(): Promise<OrderRef> {
    for (let rows = 2 + random.below(4); rows > 0; rows--) addRow()
    if (kind === 'task') {
      const answer = valueOf(await office.publish(taskRequest(content(), { qtyMode, name })))
      link = answer.link
      id = answer.task.id
    } else {
      const request = distributionRequest(content(), name)
      const recipients = request.recipients.map((recipient) => ({ ...recipient, limits: LIMITS }))
      id = valueOf(await office.distributions.create({ ...request, recipients })).distribution.id
    }
    return { kind, id, name }
  }

  // Applies one random change to the model and tells it in words for the step's description. A
  // choice whose condition fails falls through to the end, where the row gets a new text: removing
  // the only row, or raising a quantity that is null.
  function change(): string {
    const row = random.pick(order.rows)
    const choice = random.below(9)
    if (!row || choice === 0) {
      addRow()
      return 'a row more'
    }
    if (choice === 1 && order.rows.length > 1) {
      // The id has to go first, because its index is looked up in `order.rows`. Once the row is
      // gone, `indexOf` would give -1 and `splice` would drop the last id instead.
      rowIds.splice(order.rows.indexOf(row), 1)
      order.rows.splice(order.rows.indexOf(row), 1)
      return `without ${row.text}`
    }
    if (choice === 2) {
      const column = { ...base.sheet.columns[0]!, key: 'D', name: newText() }
      // Only the first three columns are kept, so a second change of this kind replaces the fourth
      // column rather than adding a fifth.
      base.sheet.columns = [...base.sheet.columns.slice(0, 3), column]
      return 'another column'
    }
    if (choice === 3) {
      base.templates[0]!.elements[0]!.width -= 0.5
      return 'another template'
    }
    if (choice === 4 && row.quantity !== null) return `${row.text} ${(row.quantity += 1)}`
    if (choice === 5) {
      rowIds = order.rows.map(() => `r${++count}`)
      return 'a workbook that was imported anew'
    }
    if (choice === 6) {
      addRow()
      // Sorting the ids but not the rows hands ids to other rows. The order is that of strings, so
      // r10 comes before r2.
      rowIds = rowIds.toSorted()
      return 'a table that was pasted over the old one'
    }
    if (choice === 7) return `${row.text} is called ${(row.name = newText())}`
    const text = newText()
    const told = `${row.text} gives way to ${text}`
    Object.assign(row, { text, name: text })
    return told
  }

  async function revise(): Promise<string> {
    const changes = Array.from({ length: 1 + random.below(2) }, change)
    // The request names the revision it builds on while the counter already moves on: the first
    // call sends 1 and reports revision 2.
    const expectedRevision = revision++
    if (kind === 'task') {
      const task = { qtyMode, name, existingTaskId: id, expectedRevision }
      valueOf(await office.publish({ ...taskRequest(content(), task), link }))
    } else {
      const request = revisionRequest(content(), expectedRevision)
      valueOf(await office.distributions.publishRevision(id, request))
    }
    return `revision ${revision}: ${changes.join(', ')}`
  }

  return {
    order,
    publishFirst,
    revise,
    // A getter, because a plain property would stay at the value it had when the office was
    // opened.
    get revision() {
      return revision
    },
  }
}
