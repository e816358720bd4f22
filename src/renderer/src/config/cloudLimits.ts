import type * as Wire from '@contract/index'

// Pages take only types from the contract; these hold each number to the contract's own.

/** The main template and its extra ones together. */
export const MAX_DISTRIBUTION_TEMPLATES: typeof Wire.MAX_DISTRIBUTION_TEMPLATES = 10

/** The letters in the name of a task or a distribution. */
export const MAX_PUBLISHED_NAME_LENGTH: typeof Wire.MAX_PUBLISHED_NAME_LENGTH = 80

/** The letters in a version's note, and in the reason for disabling. */
export const MAX_NOTE_LENGTH: typeof Wire.MAX_NOTE_LENGTH = 200

/** The members that one change of presets or scopes may name. */
export const MAX_BATCH_MEMBERS: typeof Wire.MAX_BATCH_MEMBERS = 200
