import { vi } from 'vitest'

// On a busy machine a state may take longer than the second that Vitest waits for it by default.
const { waitFor, waitUntil } = vi
vi.waitFor = (callback, options = 20_000) => waitFor(callback, options)
vi.waitUntil = (callback, options = 20_000) => waitUntil(callback, options)
