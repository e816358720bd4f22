import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import type { PublisherLink } from '@bridge/cloud/publishRecords'
import { columnKeyToIndex } from '@/core/document/columnKeys'
import type { Project } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import type { Random } from '@/testing/seededRandom'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { distributionRequest, taskRequest, valueOf } from '../cloud/cloudSteps'
import { useSignedInProgram, type LiveProgram } from '../cloud/liveCloud'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import type { TestClient } from '../cloud/useClient'
import { chooseCloudMenu, role, roleGone, roleText } from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { clickLabel, enterDesigner } from '../harness/designer'
import { pressCtrl, projectInPage, shownFile } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { clickCell, dropFile, tickRow, typeInCell } from '../harness/sheet'
import { openDistribution, tickPoint } from '../office/officeScreens'
import { LIMITS } from './clientOffice'
import { numberedProject } from './numberedProject'
import type { OfficeOrder, OfficeRow } from './orderModel'
import type { Office, OpenOffice, OrderWay } from './randomOrder'

/** An office before the built program, with mouse and keys. */
export async function realOffice(
  cloud: StandInCloud,
  client: Pick<TestClient, 'publish' | 'distributions'>,
  brand?: 'norlune',
): Promise<OpenOffice> {
  const live = await useSignedInProgram(cloud, 'brenvik-admin', { brand })
  const extension = brand ? 'nrlp' : 'bvkp'
  return (random, way) => openDesk({ ...live, client, extension }, random, way)
}

interface OfficeProgram extends LiveProgram {
  readonly client: Pick<TestClient, 'publish' | 'distributions'>
  readonly extension: string
}

function openDesk(
  { program, page, client, extension }: OfficeProgram,
  random: Random,
  { kind, qtyMode, seed }: OrderWay,
): Office {
  const order: OfficeOrder = { rows: [] }
  const name = `${seed}-${crypto.randomUUID().slice(0, 8)}`
  const fileName = `${name}.${extension}`
  let count = 0
  let revision = 1
  const newText = () => `K${seed}-${++count}`
  function newRow(): OfficeRow {
    const text = newText()
    return { text, name: text, quantity: qtyMode === 'blank' ? null : random.below(12) }
  }

  async function publishFirst() {
    for (let rows = 2 + random.below(4); rows > 0; rows--) order.rows.push(newRow())
    const project = numberedProject(
      order.rows.map((row) => [row.name, row.text, `${row.quantity ?? ''}`]),
    )
    const { id, link } = await send(project)
    const path = join(scratchFolder(), fileName)
    writeFileSync(path, JSON.stringify({ ...project, ...(link && { cloud: link }) }))
    program.tell({ kind: 'openFile', path })
    await shownFile(page, fileName)
    return { kind, id, name }
  }

  /** A task is revised from the project that is linked to it. */
  async function send(project: Project): Promise<{ id: string; link?: PublisherLink }> {
    if (kind === 'task') {
      const { task, link } = valueOf(await client.publish(taskRequest(project, { qtyMode, name })))
      return { id: task.id, link }
    }
    const request = distributionRequest(project, name)
    const recipients = request.recipients.map((recipient) => ({ ...recipient, limits: LIMITS }))
    return valueOf(await client.distributions.create({ ...request, recipients })).distribution
  }

  async function typeRow(row: OfficeRow): Promise<void> {
    const place = order.rows.indexOf(row) + 2
    await typeInCell(page, await columnOf(page, '品名'), place, row.name)
    await typeInCell(page, await columnOf(page, '条码'), place, row.text)
    if (row.quantity !== null) {
      await typeInCell(page, await columnOf(page, '数量'), place, `${row.quantity}`)
    }
  }

  async function change(): Promise<string> {
    const row = random.pick(order.rows)
    const choice = random.below(11)
    if (!row || choice === 0) {
      const place = random.below(order.rows.length)
      const added = newRow()
      await clickCell(page, 'A', place + 2)
      await clickMenuEntry(page, 'insertRows')
      order.rows.splice(place, 0, added)
      await typeRow(added)
      // Only ticked rows are published, and a new one has yet to be.
      if (!(await projectInPage(page)).sheet.rows[place]?.checked) await tickRow(page, place)
      return `a row more, ${added.text}`
    }
    if (choice === 1 && order.rows.length > 1) {
      await clickCell(page, 'A', order.rows.indexOf(row) + 2)
      await clickMenuEntry(page, 'deleteRows')
      order.rows.splice(order.rows.indexOf(row), 1)
      return `without ${row.text}`
    }
    if (choice === 2) {
      const { columns } = (await projectInPage(page)).sheet
      await clickCell(page, 'ABCDEFGHIJKL'.charAt(random.below(columns.length)), 2)
      await clickMenuEntry(page, 'insertColumns')
      return 'a column more'
    }
    if (choice === 3) {
      await enterDesigner(page)
      await clickLabel(page, [6, 4])
      await page.keyboard.press('ArrowDown')
      await pressCtrl(page, '1')
      return 'another template'
    }
    if (choice === 10) return sort()
    if (choice >= 7) return bringInAnew(choice)
    if (choice === 4 && row.quantity !== null) row.quantity += 1
    else if (choice === 5) Object.assign(row, newRow())
    else row.name = newText()
    await typeRow(row)
    return `${row.text} ${row.name} ${row.quantity}`
  }

  async function sort(): Promise<string> {
    const header = random.pick(['品名', '条码', '数量'])!
    const direction = random.pick(['升序排列', '降序排列'])!
    const column = columnKeyToIndex(await columnOf(page, header))
    const head = `[data-role="grid-header"] [data-column="${column}"]`
    await page.hover(head)
    await page.click(`${head} [title="${direction}"]`)
    const { columns, rows } = (await projectInPage(page)).sheet
    const barcodes = columns.findIndex((each) => each.name === '条码')
    const texts = rows.map(({ cells }) => cells[barcodes])
    order.rows.sort((a, b) => texts.indexOf(a.text) - texts.indexOf(b.text))
    return `${direction} ${header}`
  }

  /** As offices do that keep their order in a workbook: corrected there, and longer at the top. */
  async function bringInAnew(way: number): Promise<string> {
    const added = newRow()
    if (way === 9) {
      order.rows.push(added)
      await importTable(page, tableOf([added]), 'append')
      return `${added.text} imported below`
    }
    order.rows = random.below(2) ? order.rows : order.rows.toReversed()
    random.pick(order.rows)!.name = newText()
    order.rows.unshift(added)
    if (way === 7) await pasteTable(page, tableOf(order.rows))
    else await importTable(page, tableOf(order.rows), 'overwrite')
    const names = order.rows.map((row) => `${row.text} ${row.name}`).join(', ')
    return `${way === 7 ? 'pasted' : 'imported'} ${names}`
  }

  async function revise(): Promise<string> {
    const changes: string[] = []
    for (let left = 1 + random.below(2); left > 0; left--) changes.push(await change())
    await pressCtrl(page, 's')
    await shownFile(page, fileName)
    await (kind === 'task' ? publishTask() : publishShared())
    return `revision ${++revision}: ${changes.join(', ')}`
  }

  async function publishTask(): Promise<void> {
    await chooseCloudMenu(page, 'cloudPublish')
    await tickPoint(page, MOCK_IDS.factoryA)
    if (qtyMode === 'blank') await clickRole(page, 'cloud-publish-qty-blank')
    await clickRole(page, 'cloud-publish-submit')
    await roleText(page, 'cloud-publish-success')
    await clickRole(page, 'cloud-publish-cancel')
    await roleGone(page, 'cloud-publish-dialog')
  }

  async function publishShared(): Promise<void> {
    await openDistribution(page, name)
    await clickRole(page, 'cloud-distribution-revise-open')
    await clickRole(page, 'cloud-distribution-next')
    await clickRole(page, 'cloud-distribution-submit')
    await roleText(page, 'cloud-distribution-notice')
    await page.keyboard.press('Escape')
    await roleGone(page, 'cloud-distribution-title')
  }

  return {
    order,
    publishFirst,
    revise,
    get revision() {
      return revision
    },
  }
}

function tableOf(rows: readonly OfficeRow[]): string[][] {
  const cells = rows.map(({ name, text, quantity }) => [name, text, `${quantity ?? ''}`])
  return [['品名', '条码', '数量'], ...cells]
}

/** From a spreadsheet, over all that the sheet has. */
async function pasteTable(page: Page, table: readonly string[][]): Promise<void> {
  const { columns } = (await projectInPage(page)).sheet
  const [headers = [], ...rows] = table
  const placed = [headers, ...rows].map((cells) =>
    columns.map(({ name }) => cells[headers.indexOf(name)] ?? ''),
  )
  await clickCell(page, 'A', 1)
  await page.evaluate(
    (text) => {
      const clipboardData = new DataTransfer()
      clipboardData.setData('text/plain', text)
      const event = { clipboardData, bubbles: true, cancelable: true }
      document.activeElement?.dispatchEvent(new ClipboardEvent('paste', event))
    },
    placed.map((cells) => cells.join('\t')).join('\n'),
  )
  await shownRows(page, table.length - 1)
}

async function importTable(
  page: Page,
  table: readonly string[][],
  mode: 'append' | 'overwrite',
): Promise<void> {
  const path = join(scratchFolder(), '订单.csv')
  writeFileSync(path, table.map((cells) => cells.join(',')).join('\n'))
  await dropFile(page, path)
  await page.locator(`${role('import-dialog')} input[value="${mode}"]`).click()
  await clickRole(page, 'import-start')
  if (mode === 'overwrite') await clickRole(page, 'import-overwrite')
  await page.locator(`${role('import-report-dialog')} ::-p-text(知道了)`).click()
  await roleGone(page, 'import-report-dialog')
}

async function shownRows(page: Page, count: number): Promise<void> {
  await expect.poll(async () => (await projectInPage(page)).sheet.rows.length).toBe(count)
}

/** The letter under which the office sees the column now. */
async function columnOf(page: Page, header: string): Promise<string> {
  const { columns } = (await projectInPage(page)).sheet
  return columns.find(({ name }) => name === header)?.key ?? ''
}
