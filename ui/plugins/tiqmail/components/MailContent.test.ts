import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import MailContent from './MailContent.vue'

test.each([
  ['Write to\nAnn <a.smith@example.com>', 'Write to<br>Ann &lt;a.smith@example.com&gt;'],
  ['<table><tr><td>Oak</td><td>12</td></tr></table>', '<table><tbody><tr><td>Oak</td><td>12</td></tr></tbody></table>'],
])('%j is read as %j', (html, shown) => {
  const content = mount(MailContent, {
    props: { html },
    global: { provide: { [windowControlKey as symbol]: {} as IWindowControl } },
  })
  expect(content.get('.foreign-html').element.shadowRoot?.innerHTML.replace(/^<style>[\s\S]*?<\/style>/, '')).toBe(
    shown,
  )
})
