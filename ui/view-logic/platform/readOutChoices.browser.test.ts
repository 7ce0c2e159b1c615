import { ElOption, ElSelect } from 'element-plus'
import { afterEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { closeMountedApps, mountModalApp } from './mountModalApp'
import { readOutChoices } from './readOutChoices'

afterEach(closeMountedApps)

test('screen readers get the value of a select, also after a change', async () => {
  readOutChoices()
  const size = ref('20/page')
  const options = () => ['20/page', '50/page'].map((value) => h(ElOption, { value }))
  mountModalApp(defineComponent(() => () => h(ElSelect, { modelValue: size.value }, options)))
  await userEvent.tab()
  const field = page.getByRole('combobox').element()
  const description = () => field.ariaDescribedByElements?.map(({ textContent }) => textContent).join()
  await expect.poll(description).toBe('20/page')
  size.value = '50/page'
  await expect.poll(description).toBe('50/page')
})
