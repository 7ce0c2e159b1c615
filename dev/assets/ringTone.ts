// Makes the ring tone, ui/plugins/user-video/assets/calling.mp3: tsx dev/assets/ringTone.ts
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { record } from './bars.ts'

const BEAT = 0.15
// Two short calls and a pause. The file starts with a note and ends with silence, so that it can be looped.
const TUNE = [
  { beat: 0, hertz: 523.25 },
  { beat: 1, hertz: 659.26 },
  { beat: 2, hertz: 783.99 },
  { beat: 4, hertz: 659.26 },
  { beat: 6, hertz: 523.25 },
  { beat: 7, hertz: 659.26 },
  { beat: 8, hertz: 783.99 },
  { beat: 10, hertz: 1046.5 },
]

const notes = TUNE.map(({ beat, hertz }) => ({ hertz, start: beat * BEAT, decay: 0.2, loudness: 0.3 }))
const target = join(import.meta.dirname, '../../ui/plugins/user-video/assets/calling.mp3')
writeFileSync(target, await record(notes, 20 * BEAT))
