/*
 * Checks that each face named in the seeded messages, such as `face[微笑]`, has its code in
 * `faces.json`.
 */
import { expect, it } from 'vitest'
import faces from '../../../ui/utils/faces.json'
import { Files } from '../state/files'
import { seedConversations } from './conversations'

it('seeded messages contain only existing faces', () => {
  const sent = JSON.stringify(seedConversations(new Files(''))).match(/(?<=face)\[[^\]]+\]/g)
  // If nothing matched, `some face` makes the test fail instead of passing unnoticed.
  expect(faces.map(({ code }) => code)).toEqual(expect.arrayContaining(sent ?? ['some face']))
})
