import { expect, test, vi } from 'vitest'
import { hasText, hookTranslate, resolveLocale, updateI18nLocale } from '.'

test.each([
  ['en-US', ['en_US', 'EN-us', 'en-GB', 'en']],
  ['zh-CN', ['zh_CN', 'zh-TW', 'ZH', 'fr-FR', '', undefined]],
])('%s is spoken to all who ask for %j', (locale, asked) => {
  expect(asked.map(resolveLocale)).toEqual(asked.map(() => locale))
})

test('a key without a text is returned unchanged, and logged for the developer', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  updateI18nLocale('en')
  expect([hasText('errors.api.NEW'), hookTranslate('errors.api.NEW')]).toEqual([false, 'errors.api.NEW'])
  expect(log).toHaveBeenCalledWith('No text in en: errors.api.NEW')
  expect(hookTranslate('chat.validation.atAllMasterOnly')).toMatch(/ @\w/)
  expect(hookTranslate('plugins.tiqmail.routes.inbox')).toBe('Inbox')
})
