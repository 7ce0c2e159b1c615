import { expect, it } from 'vitest'
import { updateI18nLocale } from '@/locales'
import { FaceUtils } from './FaceUtils'

it('has an image and a name in both languages for each face', () => {
  expect(FaceUtils.alt).toHaveLength(72)
  expect(FaceUtils.alt.map(FaceUtils.faceOf)).not.toContain(undefined)
  updateI18nLocale('en-US')
  for (const label of FaceUtils.alt.map(FaceUtils.getLocalizedLabel)) expect(label).toMatch(/^\[[A-Z][A-Za-z ]+\]$/)
  updateI18nLocale('zh-CN')
  expect(['[微笑]', '[ok]', '[no face]'].map(FaceUtils.getLocalizedLabel)).toEqual(['[微笑]', '[OK]', '[no face]'])
})
