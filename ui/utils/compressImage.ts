interface Target {
  width: number
  height: number
  maxBytes: number
}

/** Scales and crops an image to the given size, as a JPEG with the best quality below `maxBytes`. */
export async function compressImage(source: File, { width, height, maxBytes }: Target): Promise<File> {
  const address = URL.createObjectURL(source)
  try {
    const picture = new Image()
    picture.src = address
    await picture.decode()

    const canvas = new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d')
    if (!context) throw new Error('No canvas to draw on')
    // JPEG has no transparency: without a background it would turn black.
    context.fillStyle = '#ffffff'
    context.fillRect(0, 0, width, height)
    const { naturalWidth, naturalHeight } = picture
    const scale = Math.max(width / naturalWidth, height / naturalHeight)
    const [w, h] = [naturalWidth * scale, naturalHeight * scale]
    context.imageSmoothingQuality = 'high'
    context.drawImage(picture, (width - w) / 2, (height - h) / 2, w, h)

    let quality = 0.92
    let result = await canvas.convertToBlob({ type: 'image/jpeg', quality })
    while (result.size > maxBytes && quality > 0.2) {
      quality -= 0.12
      result = await canvas.convertToBlob({ type: 'image/jpeg', quality })
    }
    return new File([result], source.name.replace(/(\.[^.]*)?$/, '.jpg'), { type: 'image/jpeg' })
  } finally {
    URL.revokeObjectURL(address)
  }
}
