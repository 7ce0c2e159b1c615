import { afterEach, expect, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import '@/assets/styles/theme.css'
import FormDialog from '@/components/common/FormDialog.vue'
import { ensureLocaleStore } from '@/locales/localeStore'
import { askToConfirm } from './askToConfirm'
import { keepFocusInFront } from './focusInFront'
import { keepPressesInPlace } from './keepPressesInPlace'
import { keepWordsInPlace } from './keepWordsInPlace'
import { isWriting } from './lastAct'
import { closeMountedApps, mountModalApp } from './mountModalApp'

ensureLocaleStore().setLocale('en-US')
keepFocusInFront()
keepWordsInPlace()
keepPressesInPlace()
afterEach(closeMountedApps)

test('a dialog that opens or closes while the user types takes no words', async () => {
  const isOpen = ref(false)
  /** A text field that opens or closes the dialog in the middle of the words, or after Enter. */
  function field(title: string, opens: boolean) {
    const change = () => setTimeout(() => (isOpen.value = opens))
    return h('input', {
      title,
      onInput: ({ data }: InputEvent) => data === '!' && change(),
      onKeydown: ({ key }: KeyboardEvent) => key === 'Enter' && change(),
    })
  }
  function open(): void {
    // Code also edits texts, for example when they have been sent.
    document.querySelector<HTMLElement>('[title=message]')?.focus()
    document.execCommand('insertText', false, '.')
    isOpen.value = true
  }
  mountModalApp(
    defineComponent(() => () => [
      field('message', true),
      h('button', { onClick: open }, 'Remark'),
      h(FormDialog, { modelValue: isOpen.value }, () => field('remark', false)),
    ]),
  )
  const message = page.getByTitle('message')
  const remark = page.getByTitle('remark')

  await message.click()
  await userEvent.keyboard('Hello! See you tomorrow')
  await expect.element(message).toHaveValue('Hello! See you tomorrow')
  // After a pause the dialog has the focus, but not its field.
  await expect.poll(() => document.activeElement?.className).toContain('el-dialog')

  await remark.click()
  await userEvent.keyboard('Boss! Of all')
  await expect.element(remark).not.toBeVisible()
  await userEvent.keyboard(' of us')
  await expect.element(message).toHaveValue('Hello! See you tomorrow')

  await page.getByRole('button', { name: 'Remark' }).click()
  await expect.element(remark).toHaveFocus()
  // Enter ends the text: the dialog may return the focus.
  await userEvent.keyboard('Boss{Enter}')
  await expect.element(message).toHaveFocus()
})

test('a dialog that opened by itself can be clicked before an input method has finished the word', async () => {
  const isOpen = ref(false)
  mountModalApp(
    defineComponent(() => () => [
      h('input', { title: 'message', onBeforeinput: () => (isOpen.value = true) }),
      h(FormDialog, { modelValue: isOpen.value, showDefaultFooter: true, onConfirm: () => (isOpen.value = false) }),
    ]),
  )
  const message = page.getByTitle('message').element()
  message.dispatchEvent(new InputEvent('beforeinput', { isComposing: true, bubbles: true }))
  const ok = page.getByRole('button', { name: 'OK' })
  await ok.click()
  await expect.element(ok).not.toBeInTheDocument()
  message.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
})

test('the user no longer counts as typing when the field disappears before an input method has finished the word', async () => {
  mountModalApp(() => h('input', { title: 'message' }))
  await page.getByTitle('message').click()
  await cdp().send('Input.imeSetComposition', { text: 'ni', selectionStart: 2, selectionEnd: 2 })
  expect(isWriting()).toBe(true)
  closeMountedApps()
  await expect.poll(isWriting, { timeout: 3000 }).toBe(false)
})

test('a question is answered by Enter, but neither opened nor answered by the words of a user who types on', async () => {
  const answer = vi.fn()
  const ask = () => void askToConfirm({ text: 'Send this file?' }).then(answer)
  mountModalApp(() => [h('input', { title: 'message', onPaste: ask }), h('button', { onClick: ask }, 'Send file')])
  const ok = page.getByRole('button', { name: 'OK' })

  await page.getByRole('button', { name: 'Send file' }).click()
  await expect.element(ok).toHaveFocus()
  await userEvent.keyboard('It is for you{Enter}')
  expect(answer).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => answer.mock.calls).toEqual([[false]])
  // The button has the focus again: these spaces must not press it.
  await userEvent.keyboard('and for us')
  await expect.element(ok).not.toBeInTheDocument()

  await page.getByTitle('message').click()
  page
    .getByTitle('message')
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { bubbles: true }))
  await expect.element(ok).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => answer.mock.calls).toEqual([[false], [true]])
})
