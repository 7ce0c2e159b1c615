/*
 * Runs the plugin's text and session helpers on literal input and compares their whole output. All
 * but the last test are tables of pure calls; the last one sets the clock and the locale, because
 * session times are relative and translated.
 */
import { expect, test, vi } from 'vitest'
import { updateI18nLocale } from '@/locales'
import { appendInterruptedLabel } from './appendInterruptedLabel'
import { parseAiSseChunk } from './parseAiSseChunk'
import { renderAiMarkdown } from './renderAiMarkdown'
import { formatSessionTime, sortSessions, titleOf } from './sessions'

// Only content keeps its outer spaces. Two data lines are joined without a line break, so "one"
// and " two" give "one two". A block without a known event name yields nothing, nor does one whose
// field names are indented.
test.each([
  ['event:content\ndata: a word ', ['content: a word ']],
  ['event: content\ndata:one\ndata: two', ['content:one two']],
  ['event:error\ndata: no room \n\nid:7\nevent:done\ndata:{}', ['error:no room', 'done:{}']],
  ['event:content\nevent:other\ndata:last known name wins', ['content:last known name wins']],
  ['data:nameless\n\nevent:ping\ndata:x\n\n event:content\ndata:indented', []],
])('parses %j into %j', (chunk, events) => {
  expect(parseAiSseChunk(chunk).map(({ type, data }) => `${type}:${data}`)).toEqual(events)
})

test.each([
  [' \n', '(Stopped)'],
  ['Half', 'Half\n\n(Stopped)'],
  ['Half\n\n(Stopped) ', 'Half\n\n(Stopped) '],
])('marks %j once as stopped', (answer, marked) => {
  expect(appendInterruptedLabel(answer, '(Stopped)')).toBe(marked)
})

test.each([
  ['##Plan', '<h2>Plan</h2>'],
  ['a\n#1 best', '<p>a</p><h1>1 best</h1>'],
  ['#######seven', '<p>#######seven</p>'],
  ['```sh\n#!/bin/sh\n```', '<pre><code class="language-sh">#!/bin/sh</code></pre>'],
  ['- ```\n  #x\n  ```\n\n#y', '<ul><li><pre><code>#x</code></pre></li></ul><h1>y</h1>'],
  ['a\nb ~~c~~', '<p>a<br>b <s>c</s></p>'],
  ['|a|b|\n|-|-:|\n|1|2|', /<th>a<\/th><th align="right">b<\/th>.*<td align="right">2<\/td>/],
  ['<think></think>Four', '(<>)<p>Four</p>'],
  ['So <think>**hm**', '<p>So</p>(<p><strong>hm</strong></p>)'],
])('renders %j as %s', (answer, shown) => {
  // Brackets mark a thinking part, and "<>" makes an empty one visible in the joined string.
  const html = renderAiMarkdown(answer).map(({ isThinking, html }) => (isThinking ? `(${html || '<>'})` : html))
  expect(html.join('').replaceAll('\n', '')).toEqual(typeof shown === 'string' ? shown : expect.stringMatching(shown))
})

// The limit is 18. The family emoji starts after 16 characters and is 8 UTF-16 units long, so a
// plain cut at 18 would leave a fragment of it.
test.each([
  ['exactly 18 letters', 'exactly 18 letters'],
  ['exactly 19 letters!', 'exactly 19 letters…'],
  ['seventeen lettersx👍🏽!', 'seventeen lettersx…'],
  ['sixteen letters 👨‍👩‍👧', 'sixteen letters …'],
])('a first question %j gives the title %j', (question, title) => {
  expect(titleOf(question)).toBe(title)
})

test('sessions are sorted by their last change and show how long ago it was', () => {
  vi.useFakeTimers({ now: new Date(2026, 6, 10, 12) })
  updateI18nLocale('en-US')
  // Session 2 has no updateTime and is sorted by its createTime. Session 1 is exactly seven days
  // old, which already shows the date.
  const sessions = ['2026-07-10 11:59:30', '2026-07-03 12:00:00', '', '2026-07-03 13:00:00', '2026-07-11 12:00:00'].map(
    (updateTime, place) => ({ id: String(place), title: '', updateTime, createTime: '2026-07-10 10:00:00' }),
  )
  expect(sortSessions(sessions).map(({ id, updateTime }) => [id, formatSessionTime(updateTime)])).toEqual([
    ['4', 'Just now'],
    ['0', 'Just now'],
    ['2', 'Just now'],
    ['3', '6 day(s) ago'],
    ['1', '2026-7-3'],
  ])
  expect(formatSessionTime('yesterday')).toBe('yesterday')
  vi.useRealTimers()
})
