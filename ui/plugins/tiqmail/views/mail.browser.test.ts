import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { messageError, messageSuccess } from '@/constants/toasts'
import routes from '../routes'
import { button, startMailPages } from '../testing/mailPages'
import type { Mail } from '../types'

// Toasts would cover the buttons.
vi.mock('@/constants/toasts')

const { answers, calls, open } = startMailPages(routes)
const changes = () => calls.splice(0).filter((call) => !call.startsWith('GET'))

const list = (...rows: (Partial<Mail> & { id: string })[]) => ({
  content: rows.map((row) => ({ subject: `Mail ${row.id}`, senderName: 'Ann', receiverName: 'Bo', ...row })),
  totalElements: rows.length,
})

const link = (name: string) => page.getByRole('link', { name })
async function tick(row: number): Promise<void> {
  const box = page.getByRole('checkbox').nth(row)
  await expect.element(box).toBeInTheDocument()
  ;(box.element() as HTMLElement).focus()
  await userEvent.keyboard(' ')
}
const confirm = () => page.getByRole('dialog').getByRole('button', { name: 'OK' }).click()

test('a list shows "No mails" only after an empty response, and a failed one can be retried', async () => {
  let fail = (_: Error): void => {}
  answers['GET /inbox'] = () => new Promise((_, reject) => (fail = reject))
  await open('inbox')
  await expect.element(link('Inbox')).toHaveTextContent('3')
  expect(page.getByText('No mails yet').elements()).toEqual([])
  fail(new Error('down'))
  await expect.element(page.getByText('Failed to load inbox mails')).toBeVisible()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to load inbox mails')
  answers['GET /inbox'] = list()
  await button('Refresh').click()
  await expect.element(page.getByText('No mails yet')).toBeVisible()
})

test('the trash sends each mail to its own box, updates the unread count and reports a failure', async () => {
  answers['GET /trash'] = list({ id: '1', trashSource: 'inbox' }, { id: '2', trashSource: 'drafts' }, { id: '3' })
  await open('trash')
  await tick(0)
  for (const box of ['inbox', 'drafts']) answers[`POST /trash/${box}/restore`] = true
  answers['GET /unread/count'] = 4
  await button('Restore').click()
  await vi.waitFor(() => expect(messageSuccess).toHaveBeenCalledWith('Restored successfully'))
  await expect.element(link('Inbox')).toHaveTextContent('4')
  expect(changes()).toEqual(['POST /trash/inbox/restore ["1"]', 'POST /trash/drafts/restore ["2"]'])

  // The table still shows the rows of the previous filter.
  answers['GET /trash'] = () => new Promise(() => {})
  await page.getByText('All', { exact: true }).first().click()
  await page.getByRole('option', { name: 'Sent' }).click()
  await tick(2)
  answers['DELETE /trash/drafts'] = false
  await button('Delete permanently').click()
  await confirm()
  await vi.waitFor(() => expect(messageError).toHaveBeenCalledWith('Failed to delete mails'))
  expect(changes()).toEqual(['DELETE /trash/drafts ["2"]'])
  await expect.element(page.getByRole('checkbox').nth(2)).toBeChecked()

  answers['DELETE /trash/outbox/empty'] = true
  await button('Empty Trash').click()
  await confirm()
  await vi.waitFor(() => expect(changes()).toEqual(['DELETE /trash/outbox/empty']))
})

test('Next opens a starred mail in its own box, and unstarring changes only the mail that is shown', async () => {
  answers['GET /starred'] = list({ id: '1', starSource: 'inbox' }, { id: '2' }, { id: '3', starSource: 'outbox' })
  for (const id of ['1', '3']) answers[`GET /${id}`] = { id, subject: `Mail ${id}`, isRead: '1', starred: '1' }
  const router = await open('starred')
  await vi.waitFor(() => expect(button('Unstar').elements()).toHaveLength(3))
  await button('Mail 1').click()
  await expect.element(page.getByRole('heading', { name: 'Mail 1' })).toBeVisible()
  await expect.element(button('Previous mail')).toBeDisabled()
  await button('Next mail').click()
  await button('Unstar').click()
  await vi.waitFor(() => expect(messageSuccess).toHaveBeenCalledWith('Unstarred'))
  await expect.element(button('Star')).toBeVisible()
  expect(calls.filter((call) => /\d/.test(call))).toEqual(['GET /1', 'GET /3', 'PUT /outbox/3/star'])

  router.back()
  await expect.element(button('Mail 2')).toBeVisible()
})

test('Next follows the list that the mail was opened from, not one that loads later', async () => {
  answers['GET /inbox'] = list({ id: '1' }, { id: '2' }, { id: '3' })
  answers['GET /1'] = { id: '1', subject: 'Mail 1', isRead: '0' }
  await open('inbox')
  let answerLate = (_: unknown): void => {}
  await expect.element(button('Mail 1')).toBeVisible()
  answers['GET /inbox'] = () => new Promise((answer) => (answerLate = answer))
  await button('Search').click()
  await button('Mail 1').click()
  answerLate(list({ id: '8' }, { id: '1' }, { id: '9' }))
  answers['GET /2'] = { id: '2', subject: 'Mail 2', isRead: '1' }
  await button('Next mail').click()
  await expect.element(page.getByRole('heading', { name: 'Mail 2' })).toBeVisible()
  await expect.element(button('Next mail')).toHaveFocus()
  expect(changes()).toEqual(['PUT /1/read'])
})

test('a mail that fails to load can be retried, and deleting it leads back only if it is still shown', async () => {
  answers['GET /inbox'] = list({ id: '1' }, { id: '2' })
  answers['GET /1'] = () => Promise.reject(new Error('No link'))
  answers['GET /2'] = { id: '2', subject: 'Mail 2', isRead: '1' }
  await open('inbox')
  await button('Mail 1').click()
  await expect.element(page.getByText('Failed to load mail details')).toBeVisible()
  await expect.element(button('Delete mail')).toBeDisabled()
  answers['GET /1'] = { id: '1', subject: 'Mail 1', isRead: '1' }
  await button('Refresh').click()

  let answerLate = (_: boolean): void => {}
  answers['DELETE /inbox'] = () => new Promise((answer) => (answerLate = answer))
  await button('Delete mail').click()
  await confirm()
  await button('Next mail').click()
  await expect.element(page.getByRole('heading', { name: 'Mail 2' })).toBeVisible()
  answerLate(true)
  await vi.waitFor(() => expect(messageSuccess).toHaveBeenCalledWith('Mails deleted'))
  await expect.element(page.getByRole('heading', { name: 'Mail 2' })).toBeVisible()

  answers['DELETE /inbox'] = true
  await button('Delete mail').click()
  await confirm()
  await expect.element(button('Mail 1')).toBeVisible()
})

test('the menu highlights the current page after a refused navigation, and replaces it in a narrow window', async () => {
  answers['GET /inbox'] = list({ id: '1' })
  await page.viewport(500, 600)
  const router = await open('inbox')
  router.beforeEach(({ name }) => name !== 'tiqmail-drafts')
  await expect.element(button('Mail 1')).toBeVisible()
  await button('Back').click()
  await expect.element(link('Inbox')).toHaveFocus()
  await link('Drafts').click()
  await expect.element(button('Mail 1')).toBeVisible()
  await page.viewport(1000, 600)
  await expect.element(link('Inbox')).toHaveAttribute('aria-current', 'page')
})
