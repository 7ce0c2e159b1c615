import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { getHttpAddress } from '@/config/serverAddress'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import AiAnswer from './AiAnswer.vue'

test('an answer keeps its formatting, without scripts, forms or hidden requests', () => {
  const content = `| a |
|--:|
| **b** |

<img src="${getHttpAddress()}/a.png" srcset="//evil/1" onerror="evil()"> <video poster="//evil/2"></video>
<table background="//evil/3"></table><p style="background: url(//evil/4)">c</p><img src="file://evil/5">

<style>@import "//evil/6";</style><form action="//evil/7"><input type="password" value="evil"></form>

![](/b.png) ![chart](https://other.org/?secret=1) [![](//other.org/2)](https://a.org)

<think>d</div></think>e`
  const answer = mount(AiAnswer, {
    props: { content },
    global: { provide: { [windowControlKey as symbol]: {} as IWindowControl } },
  })
  const parts = answer.findAll('.foreign-html')
  const shown = parts.map(({ element }) => element.shadowRoot?.innerHTML.replace(/^<style>[\s\S]*?<\/style>/, '') ?? '')
  expect(parts.map(({ element }) => element.closest('.ai-think') !== null)).toEqual([false, true, false])
  expect(shown[0]).toContain('<td align="right"><strong>b</strong></td>')
  expect(shown[0]).toContain(`src="${getHttpAddress()}/a.png"`)
  expect(shown[0]).toContain(`src="${getHttpAddress()}/b.png"`)
  expect(shown[0]).toContain(
    '<a href="https://other.org/?secret=1">chart</a> <a href="https://a.org">//other.org/2</a>',
  )
  expect(shown.join()).not.toMatch(/evil|<form|<input|<style/)
})
