import { beforeEach, expect, it } from 'vitest'
import { loadAllDraftPreviews } from './draftPreview'

beforeEach(() => localStorage.clear())

it("returns the previews of one user's drafts, without empty ones", () => {
  const drafts = {
    'me:friend:1': 'List&lt;String&gt; a&nbsp; <br>&amp;amp; b',
    'me:group:2': 'text <IMG src="x">',
    'me:friend:3': ' &nbsp;<br>',
    'me:friend:': 'no chat',
    'me2:friend:4': 'of another user',
  }
  for (const [key, html] of Object.entries(drafts)) localStorage.setItem(`tiq-chat-draft:${key}`, html)
  expect(loadAllDraftPreviews('me', '[Image]')).toEqual({ 1: 'List<String> a &amp; b', 2: '[Image]' })
})
