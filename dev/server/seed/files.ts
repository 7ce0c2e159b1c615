/*
 * Builds file bodies and the message contents that refer to them. A kit's makers all go through
 * one function, which stores the body, numbers it and returns the content with the stored address.
 * The counter lives as long as the kit, so two kits that share a store need different names.
 */
import { readFileSync } from 'node:fs'
import type { Message } from '../../../ui/types'
import { landscape } from '../media/landscape'
import { sound } from '../media/sound'
import type { Files } from '../state/files'

export type Piece = Pick<Message, 'messageType' | 'content' | 'extend'>

/**
 * Writes a PDF with one page and one line of text. The text goes between parentheses unescaped, so
 * it must not contain unbalanced ones or backslashes.
 */
const pdf = (text: string) => {
  const drawing = `BT /F1 24 Tf 72 740 Td (${text}) Tj ET`
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${drawing.length}>>stream\n${drawing}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  let body = '%PDF-1.4\n'
  const places = objects.map((object, place) => {
    // The offset must be read before the object is appended. The header takes 9 characters, so
    // object 1 starts at 9 and object 2 at 52.
    const start = body.length
    body += `${place + 1} 0 obj${object}endobj\n`
    return `${String(start).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 6\n0000000000 65535 f \n${places.join('')}trailer<</Size 6/Root 1 0 R>>\n`
  // The table is kept out of body, so body.length is still the place where the table starts.
  return Buffer.from(`${body}${table}startxref\n${body.length}\n%%EOF\n`)
}

export const documentBody = (fileName: string, text: string) =>
  fileName.endsWith('.pdf') ? pdf(text) : Buffer.from(text)

/** Creates message contents together with their files. `name` keeps their addresses apart. */
export function fileKit(files: Files, name = 'seed') {
  let count = 0
  const piece = (messageType: string, fileName: string, body: Buffer, more: object = {}): Piece => {
    // A name without a dot becomes its own extension: "README" gives "README".
    const fileExt = fileName.split('.').at(-1) ?? ''
    const fileHash = `${name}-${++count}`
    const url = files.store(`${fileHash}.${fileExt}`, body)
    return {
      messageType,
      content: '',
      extend: { url, fileName, fileExt, fileSize: body.length, fileHash, uploaded: true, ...more },
    }
  }
  return {
    // The landscape number is read before piece raises the count, so a kit's first picture uses 0
    // although its hash ends in 1.
    picture: (fileName: string, width: number, height: number) =>
      piece('image', fileName, landscape(width, height, count)),
    document: (fileName: string, text: string) => piece('file', fileName, documentBody(fileName, text)),
    film: (fileName: string) =>
      piece('video', fileName, readFileSync(new URL('../media/sunset.webm', import.meta.url))),
    voice: (notes: number[]) => piece('voice', 'voice.wav', sound(notes, 0.5), { time: Math.ceil(notes.length / 2) }),
  }
}
