import { hookTranslate } from '@/locales'
import definitions from './faces.json'

export interface FaceDefinition {
  /** What stands for the face in a message, behind the word "face". */
  code: string
  /** The text key of its label. */
  key: string
}

/** In the order in which they are offered; a face's place is the number of its picture. */
export const FACE_DEFINITIONS: readonly FaceDefinition[] = definitions
export const FACE_CODE_LIST: readonly string[] = FACE_DEFINITIONS.map(({ code }) => code)
export const FACE_DEFINITION_MAP: ReadonlyMap<string, FaceDefinition> = new Map(
  FACE_DEFINITIONS.map((definition) => [definition.code, definition]),
)

// Never inlined: a message can hold hundreds of faces.
const pictures = import.meta.glob<string>('../assets/faces/*.svg', {
  eager: true,
  query: '?url&no-inline',
  import: 'default',
})
export const faceModules: readonly (string | undefined)[] = FACE_DEFINITIONS.map(
  (_, index) => pictures[`../assets/faces/${index}.svg`],
)

const addresses: ReadonlyMap<string, string> = new Map(
  FACE_CODE_LIST.flatMap((code, index) => {
    const address = faceModules[index]
    return address ? [[code, address]] : []
  }),
)

/** A face's name in square brackets; a code without one stands for itself. */
export function getLocalizedFaceText(code: string): string {
  const key = FACE_DEFINITION_MAP.get(code)?.key
  if (!key) return code
  const name = hookTranslate(key)
  return name === key ? code : `[${name}]`
}

/** A text for places without pictures: the names of its faces stand for them. */
export const nameFaces = (text: string): string =>
  text.replace(/face(\[[^\s\\[\]]+\])/g, (_, code: string) => getLocalizedFaceText(code))

export const FaceUtils = {
  definitions: FACE_DEFINITIONS,
  alt: FACE_CODE_LIST,
  getLocalizedLabel: getLocalizedFaceText,
  /** The picture of one face; nothing for a word that is none. */
  faceOf: (code: string): string | undefined => addresses.get(code),
  faces: (): Map<string, string> => new Map(addresses),
  faceLabels: (): Map<string, string> => new Map(FACE_CODE_LIST.map((code) => [code, getLocalizedFaceText(code)])),
}
