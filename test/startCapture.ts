import type { Page } from 'playwright'
import type { Client } from './Client'

export async function pressCaptureKeys({ page }: Client): Promise<void> {
  // Nothing hears the keys before the button is there, and it comes after the input.
  await page.getByRole('button', { name: 'Ctrl+B Screenshot' }).waitFor()
  await page.getByRole('textbox', { name: 'Message input' }).press('Control+b')
}

/** Until there is a picture on it, the sheet takes no region. */
export const waitForPicture = (sheet: Page) =>
  sheet.waitForFunction(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('#screenShotContainer')
    return canvas?.getContext('2d')?.getImageData(0, 0, 1, 1).data[3]
  })

/** Presses the keys in the open chat, and gives the sheet over the screen once a region can be chosen. */
export async function startCapture(client: Client): Promise<Page> {
  const opened = client.context.waitForEvent('page')
  await pressCaptureKeys(client)
  const sheet = await opened
  await waitForPicture(sheet)
  return sheet
}
