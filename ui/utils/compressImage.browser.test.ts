import { expect, test } from 'vitest'
import { compressImage } from './compressImage'

test('a large image is cropped to a small square without distortion', async () => {
  const canvas = new OffscreenCanvas(1200, 600)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('no canvas')
  // Noise compresses badly; the red disc in the middle must stay round.
  for (let x = 0; x < 1200; x += 4) {
    for (let y = 0; y < 600; y += 4) {
      context.fillStyle = `rgb(0 ${Math.random() * 255} ${Math.random() * 255})`
      context.fillRect(x, y, 4, 4)
    }
  }
  context.fillStyle = 'rgb(255 0 0)'
  context.arc(600, 300, 240, 0, 7)
  context.fill()
  const picture = new File([await canvas.convertToBlob()], 'me.big.png')

  const result = await compressImage(picture, { width: 100, height: 100, maxBytes: 10 * 1024 })
  expect([result.name, result.type, result.size <= 10 * 1024]).toEqual(['me.big.jpg', 'image/jpeg', true])
  const small = await createImageBitmap(result)
  expect([small.width, small.height]).toEqual([100, 100])
  const view = new OffscreenCanvas(100, 100).getContext('2d')
  view?.drawImage(small, 0, 0)
  const isRed = (x: number, y: number): boolean => {
    const [red = 0, green = 0] = view?.getImageData(x, y, 1, 1).data ?? []
    return red > 180 && green < 80
  }
  expect([isRed(16, 50), isRed(50, 16), isRed(4, 50), isRed(50, 4)]).toEqual([true, true, false, false])
})

test('a file that is no image is rejected', async () => {
  await expect(compressImage(new File(['text'], 'a.png'), { width: 9, height: 9, maxBytes: 99 })).rejects.toThrow()
})
