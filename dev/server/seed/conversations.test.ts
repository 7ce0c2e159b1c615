import { expect, it } from 'vitest'
import faces from '../../../ui/utils/faces.json'
import { Files } from '../state/files'
import { seedConversations } from './conversations'

it('lets people send only faces that exist', () => {
  const sent = JSON.stringify(seedConversations(new Files(''))).match(/(?<=face)\[[^\]]+\]/g)
  expect(faces.map(({ code }) => code)).toEqual(expect.arrayContaining(sent ?? ['some face']))
})
