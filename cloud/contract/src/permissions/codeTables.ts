/** Plain tables without a validator: the guards read them at the start of every run. */

/**
 * Services, installed programs and stored presets name rights by these: none is renamed or taken
 * out. The order is fixed too: it is that of the administrator's preset.
 */
export const PERMISSION_CODES = [
  'people.view',
  'people.create',
  'people.edit',
  'people.status',
  'people.reset_password',
  'people.unbind_device',
  'people.assign_preset',
  'people.adjust_permissions',
  'presets.manage',
  'library.view',
  'library.edit',
  'library.publish_version',
  'library.view_history',
  'library.rollback',
  'library.archive',
  'library.export',
  'tasks.view',
  'tasks.publish',
  'tasks.modify',
  'tasks.assign',
  'tasks.view_progress',
  'tasks.view_records',
  'distributions.view',
  'distributions.create',
  'distributions.publish_version',
  'distributions.assign',
  'distributions.set_limits',
  'distributions.status',
  'distributions.view_usage',
  'print.open_assigned',
  'print.edit_qty',
  'print.edit_cells',
  'print.print',
  'print.export',
  'team.print_points',
  'team.audit',
] as const
/**
 * Derived from the table, so a code added there joins the type without a second edit.
 */
export type PermissionCode = (typeof PERMISSION_CODES)[number]

/**
 * Selects by prefix and keeps table order, giving 7 codes today. A new code starting with
 * "library." reaches the designer preset without further change.
 */
const LIBRARY_DESIGN_CODES = PERMISSION_CODES.filter((code) => code.startsWith('library.'))
/**
 * Shared by designer, publisher and viewer. Without "as const" the entries would widen to string
 * and no longer fit PermissionCode.
 */
const TASK_VIEW_CODES = ['tasks.view', 'tasks.view_progress', 'tasks.view_records'] as const
const DISTRIBUTION_VIEW_CODES = ['distributions.view', 'distributions.view_usage'] as const

/**
 * The record below must have an entry for each key, so a key added here does not compile until its
 * codes are listed.
 */
export const BUILTIN_PRESET_KEYS = [
  'admin',
  'designer',
  'publisher',
  'warehouse_printer',
  'factory_printer',
  'viewer',
] as const
export type BuiltinPresetKey = (typeof BUILTIN_PRESET_KEYS)[number]

/**
 * The admin entry is the very array of all codes, not a copy, so it follows each addition. The
 * other lists are not all in table order: publisher has tasks.view_progress before tasks.publish,
 * so compare them as sets and not by position. The two printer presets differ in one code,
 * print.edit_cells, which the factory printer lacks.
 */
export const BUILTIN_PRESET_CODES: Readonly<Record<BuiltinPresetKey, readonly PermissionCode[]>> = {
  admin: PERMISSION_CODES,
  designer: [...LIBRARY_DESIGN_CODES, ...TASK_VIEW_CODES, ...DISTRIBUTION_VIEW_CODES],
  publisher: [
    'library.view',
    'library.view_history',
    ...TASK_VIEW_CODES,
    'tasks.publish',
    'tasks.modify',
    'tasks.assign',
    ...DISTRIBUTION_VIEW_CODES,
    'distributions.create',
    'distributions.publish_version',
    'distributions.assign',
    'distributions.set_limits',
    'distributions.status',
  ],
  warehouse_printer: ['print.open_assigned', 'print.edit_qty', 'print.edit_cells', 'print.print'],
  factory_printer: ['print.open_assigned', 'print.edit_qty', 'print.print'],
  viewer: ['library.view', 'library.view_history', ...TASK_VIEW_CODES, ...DISTRIBUTION_VIEW_CODES],
}
