/*
 * Checks that technical parentheses and what follows them are cut, trailing marks dropped, and a
 * text without Chinese characters gives null.
 */
import { expect, it } from 'vitest'
import { userFacingFailureDetail } from './failureText'

it.each([
  ['打不开打印机「TSC」（OpenPrinter 失败）', '打不开打印机「TSC」'],
  ['标签画面渲染超时（最后一帧 无，色块 null，应为 0）', '标签画面渲染超时'],
  [
    '标签画面渲染超时（最后一帧 322×484，色块 15，应为 0）',
    '标签画面渲染超时（最后一帧 322×484，色块 15，应为 0）',
  ],
  ['提交到打印队列失败（lp 退出码 1）lp: 目标不存在', '提交到打印队列失败'],
  ['磁盘已满。；. ', '磁盘已满'],
  ['spawn lp ENOENT', null],
])('of "%s" the user sees %j', (message, detail) => {
  expect(userFacingFailureDetail(message)).toBe(detail)
})
