// Draws the icons of file types, ui/assets/icons/files/<name>Icon.svg: tsx dev/assets/files.ts
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

// The symbol is in the lower part of the 48 x 48 icon. It consists of strokes, so that no font is needed.
const PICTURES = {
  pdf: [
    '#DC2626',
    'M13.5 37v-9h2.6a2.6 2.6 0 0 1 0 5.2h-2.6M21.8 28v9h1.6a4.5 4.5 0 0 0 0-9zM31.2 37v-9h4.6M31.2 32.4h3.8',
  ],
  word: ['#2563EB', 'M15 25l4 12 5-10.5L29 37l4-12'],
  excel: ['#16A34A', 'M18.5 25l11 12M29.5 25l-11 12'],
  ppt: ['#EA580C', 'M19.5 37V25h5.2a3.7 3.7 0 0 1 0 7.4h-5.2'],
  txt: ['#64748B', 'M16 25h16M16 31h16M16 37h9'],
  zip: ['#CA8A04', 'M22 8h4M22 13h4M22 18h4M22 23h4M21.5 29h5v7h-5z'],
  video: ['#7C3AED', 'M20 24.5v12l10-6z'],
} as const

const draw = (colour: string, sign: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48" viewBox="0 0 48 48">
  <path fill="${colour}" d="M12 3h17l12 12v26a4 4 0 0 1-4 4H12a4 4 0 0 1-4-4V7a4 4 0 0 1 4-4z"/>
  <path fill="#fff" fill-opacity=".4" d="M29 3l12 12h-8a4 4 0 0 1-4-4z"/>
  <path fill="none" stroke="#fff" stroke-width="2.6" stroke-linecap="round" stroke-linejoin="round" d="${sign}"/>
</svg>
`

const target = join(import.meta.dirname, '../../ui/assets/icons/files')
mkdirSync(target, { recursive: true })
for (const [name, [colour, sign]] of Object.entries(PICTURES))
  writeFileSync(join(target, `${name}Icon.svg`), draw(colour, sign))
