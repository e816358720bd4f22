/*
 * Checks that a template file survives a round trip, and what reading does with one that is
 * incomplete, foreign or broken. Most cases pass plain objects through `read`, which turns them
 * into JSON first, so the parser gets text as it would from a disk. Gaps are either completed or
 * reported through the result's flags and counts; what cannot be completed throws.
 */
import { expect, it } from 'vitest'
import { createEmptyProject } from './fillDefaults'
import { createTemplateFile, parseTemplateFile, serializeTemplateFile } from './templateFile'
import { ProjectValidationError } from './validateProject'

const { label } = createEmptyProject(60, 40)
/**
 * Deliberately sparse: the element has no position, source or text style, so each successful read
 * of it also depends on the missing fields being filled.
 */
const template = { id: 't', name: '吊牌', elements: [{ id: 'a', type: 'text' }] }
const read = (file: unknown, currentLabel?: typeof label) =>
  parseTemplateFile(JSON.stringify(file), currentLabel)

it('reads an exported template back as it was', () => {
  const [exported] = createEmptyProject(60, 40).templates
  if (!exported) throw new Error('an empty project has a template')
  const file = createTemplateFile(exported, label, '1.2.3', '2026-01-02T03:04:05.678Z')
  expect(parseTemplateFile(serializeTemplateFile(file))).toEqual({
    file,
    versionTooNew: false,
    skippedElementCount: 0,
    usedCurrentLabel: false,
  })
})

// The expected `version` overrides that in `extra`: 1.0 is brought up to 1.1, whereas 1.3 stays as
// it was and only raises the flag. Foreign keys must come through in either case.
it.each([
  { name: 'no version', extra: {}, version: '1.1', versionTooNew: false },
  { name: 'an old version', extra: { version: '1.0' }, version: '1.1', versionTooNew: false },
  {
    name: 'a newer version and foreign keys',
    extra: { version: '1.3', foreign: [1] },
    version: '1.3',
    versionTooNew: true,
  },
])('reads a file with $name', ({ extra, version, versionTooNew }) => {
  const result = read({ type: 'template', ...extra, label, template })
  expect(result).toMatchObject({ file: { ...extra, version }, versionTooNew })
})

it('takes the paper of the open project for a file without its own', () => {
  const result = read({ type: 'template', template }, label)
  expect(result).toMatchObject({ usedCurrentLabel: true, file: { label, template: { label } } })
})

// Of three entries, `{ id: 'b' }` has no type and `null` is no record, so two are counted and one
// element is left.
it('counts the elements that it skipped', () => {
  const elements = [{ id: 'a', type: 'text' }, { id: 'b' }, null]
  const result = read({ type: 'template', label, template: { ...template, elements } })
  expect(result.skippedElementCount).toBe(2)
  expect(result.file.template.elements).toHaveLength(1)
})

// An `exportedAt` that is no string takes the value of `createdAt`, here "2020", before the
// unknown time comes into play. The text "2020" itself is kept: only the type is checked, not the
// date.
it.each([
  {
    meta: { createdAt: '2020', exportedAt: 5, maker: 'x' },
    read: { name: '', createdAt: '2020', exportedAt: '2020', appVersion: '', maker: 'x' },
  },
  {
    meta: 'text',
    read: {
      name: '',
      createdAt: '1970-01-01T00:00:00.000Z',
      exportedAt: '1970-01-01T00:00:00.000Z',
      appVersion: '',
    },
  },
])('completes the facts $meta', ({ meta, read: expected }) => {
  expect(read({ type: 'template', meta, label, template }).file.meta).toEqual(expected)
})

// The last case is refused only because `read` gets no second argument; with a current label the
// same file would be read.
it.each([
  { name: 'a project', file: { type: 'project', label, template } },
  { name: 'a list', file: [] },
  { name: 'no template', file: { type: 'template', label } },
  { name: 'no paper', file: { type: 'template', template } },
])('refuses a file with $name', ({ file }) => {
  expect(() => read(file)).toThrow('TEMPLATE_FILE_INVALID')
})

// The path begins with `templates[0]` although the file holds a single `template`, because the
// check sees it wrapped in a project.
it('says what is wrong with a template that cannot be repaired', () => {
  const run = () => read({ type: 'template', label, template: { name: '吊牌' } })
  expect(run).toThrow(ProjectValidationError)
  expect(run).toThrow('templates[0].id 缺失；必须是 string')
})
