import { useOwnDisplay } from './display'

// Test files run side by side; on one display they would take focus and clipboard from each other.
await useOwnDisplay()
