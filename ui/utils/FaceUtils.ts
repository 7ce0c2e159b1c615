import { hookTranslate } from '@/locales'
import definitions from './faces.json'

/** How a message names a face: the code in square brackets, behind a word that tells it from other brackets. */
export const FACE_MARK = String.raw`face(\[[^\s\\[\]]+\])`

// Never inlined: a message can hold hundreds of faces.
const pictures = import.meta.glob<string>('../assets/faces/*.svg', {
  eager: true,
  query: '?url&no-inline',
  import: 'default',
})

/** By their codes, in the order in which they are offered. */
const faces = new Map(
  definitions.map(({ code, key }, number) => [code, { key, picture: pictures[`../assets/faces/${number}.svg`] }]),
)

/** A face's name in square brackets; a code without one stands for itself. */
function getLocalizedLabel(code: string): string {
  const key = faces.get(code)?.key
  if (!key) return code
  const name = hookTranslate(key)
  return name === key ? code : `[${name}]`
}

/** A text for places without pictures: the names of its faces stand for them. */
export const nameFaces = (text: string): string =>
  text.replace(new RegExp(FACE_MARK, 'g'), (_, code: string) => getLocalizedLabel(code))

export const FaceUtils = {
  alt: [...faces.keys()],
  getLocalizedLabel,
  /** The picture of one face; nothing for a word that is none. */
  faceOf: (code: string): string | undefined => faces.get(code)?.picture,
}
