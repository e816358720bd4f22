/** Sent with every call and written into every package manifest. */
export const PROTOCOL_VERSION = 1
export const PROTOCOL_HEADER = 'X-Velmora-Protocol'
export const APP_VERSION_HEADER = 'X-Velmora-App'
