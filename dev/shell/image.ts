import { existsSync, readFileSync } from 'node:fs'

/** An image file. `resize` changes only the size that it reports: nothing is drawn with it. */
export class NativeImage {
  constructor(
    private readonly data: Buffer,
    private readonly size = data.length
      ? { width: data.readUInt32BE(16), height: data.readUInt32BE(20) }
      : { width: 0, height: 0 },
  ) {}

  isEmpty = (): boolean => this.data.length === 0
  getSize = (): { width: number; height: number } => this.size
  toDataURL = (): string => `data:image/png;base64,${this.data.toString('base64')}`
  resize = (size: { width: number; height: number }): NativeImage => new NativeImage(this.data, size)
  setTemplateImage(): void {}
}

export const nativeImage = {
  createEmpty: () => new NativeImage(Buffer.alloc(0)),
  createFromBuffer: (data: Buffer) => new NativeImage(data),
  createFromPath: (path: string) => new NativeImage(existsSync(path) ? readFileSync(path) : Buffer.alloc(0)),
}
