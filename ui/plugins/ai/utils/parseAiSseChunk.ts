import type { AiStreamEvent } from '../types'

const TYPES: readonly string[] = ['content', 'done', 'error'] satisfies AiStreamEvent['type'][]
const isType = (name: string): name is AiStreamEvent['type'] => TYPES.includes(name)

/** Parses server-sent events, which are separated by blank lines. */
export const parseAiSseChunk = (chunk: string): AiStreamEvent[] => chunk.split('\n\n').flatMap(readBlock)

function readBlock(block: string): AiStreamEvent[] {
  const lines = block.split('\n')
  const read = (field: string): string[] =>
    lines.filter((line) => line.startsWith(field)).map((line) => line.slice(field.length))
  const type = read('event:')
    .map((name) => name.trim())
    .findLast(isType)
  const data = read('data:').join('')
  // Keep the spaces at both ends: they separate words of the answer.
  return type ? [{ type, data: type === 'content' ? data : data.trim() }] : []
}
