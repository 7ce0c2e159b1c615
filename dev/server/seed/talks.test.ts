/*
 * Checks the faces used in the seeded talks against the list of known ones; finding none fails
 * too.
 */
import { expect, it } from 'vitest'
import faces from '../../../ui/utils/faces.json'
import { Files } from '../services/uploads'
import { talks } from './talks'

it('lets people send only faces that exist', () => {
  const sent = JSON.stringify(talks(new Files(''))).match(/(?<=face)\[[^\]]+\]/g)
  expect(faces.map(({ code }) => code)).toEqual(expect.arrayContaining(sent ?? ['some face']))
})
