import { expect, test } from 'vitest'
import { createSanitizeOptions, htmlSanitizer } from './sanitize'

const sanitize = (html: string): string => htmlSanitizer.sanitize(html, createSanitizeOptions(['img', 'p'], []))

test('thousands of pictures in removed elements take no minute, and later ones show', { timeout: 10_000 }, () => {
  expect(sanitize(`${'<center>'.repeat(500)}${'<img>'.repeat(40_000)}The end`)).toContain('The end')
  expect(sanitize('<center><p><img>Hello</p></center>')).toBe('<p><img>Hello</p>')
})
