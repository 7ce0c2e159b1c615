import { expect, it } from 'vitest'
import { base64ToFile, getFileMessageType } from './fileMessage'

it.each([
  ['photo.PNG', ['.png'], 'image'],
  ['clip.webm', ['*'], 'video'],
  ['notes.pdf', ['pdf'], 'file'],
  ['notes.pdf', ['png'], undefined],
  ['Makefile', ['*'], undefined],
  ['photo.png', [], undefined],
])('sends %s, where %j is allowed, as %s', (name, allowed, type) => {
  expect(getFileMessageType(new File([], name), allowed)).toBe(type)
})

it.each([
  ['data:image/jpeg;base64,-_8', 'image/jpeg', [251, 255]],
  ['data:;base64,AQ==', 'image/png', [1]],
])('makes a file of %s', async (dataUrl, type, bytes) => {
  const file = base64ToFile(dataUrl, 'shot')
  expect(file).toMatchObject({ name: 'shot', type })
  const reader = new FileReader()
  const read = new Promise((resolve) => {
    reader.onload = resolve
  })
  reader.readAsArrayBuffer(file)
  await read
  expect([...new Uint8Array(reader.result as ArrayBuffer)]).toEqual(bytes)
})
