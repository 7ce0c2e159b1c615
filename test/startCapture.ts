import type { Page } from 'playwright'
import type { Client } from './Client'

export async function pressCaptureKeys({ page }: Client): Promise<void> {
  // The keys work once the button is there, which appears after the input.
  await page.getByRole('button', { name: 'Ctrl+B Screenshot' }).waitFor()
  await page.getByRole('textbox', { name: 'Message input' }).press('Control+b')
}

/** Waits for the screenshot: no region can be selected before. */
export const waitForPicture = (sheet: Page) =>
  sheet.waitForFunction(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('#screenShotContainer')
    return canvas?.getContext('2d')?.getImageData(0, 0, 1, 1).data[3]
  })

/** Starts a capture from the open chat. Returns the capture page once a region can be selected. */
export async function startCapture(client: Client): Promise<Page> {
  const opened = client.context.waitForEvent('page')
  await pressCaptureKeys(client)
  const sheet = await opened
  await waitForPicture(sheet)
  return sheet
}
