// Makes the sound of a new message, ui/public/static/Message.mp3: tsx dev/assets/sound.ts
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { record } from './bars.ts'

// Two notes, a fourth apart; the second one is held longer.
const NOTES = [
  { hertz: 783.99, start: 0, decay: 0.09, loudness: 0.24 },
  { hertz: 1046.5, start: 0.11, decay: 0.16, loudness: 0.3 },
]

const target = join(import.meta.dirname, '../../ui/public/static')
mkdirSync(target, { recursive: true })
writeFileSync(join(target, 'Message.mp3'), await record(NOTES, 0.75))
