import { desktopCapturer, type NativeImage } from 'electron'
import type { DesktopSourceInfo } from '../bridge/records'

export const imageAddress = (image: NativeImage | null): string => (image && !image.isEmpty() ? image.toDataURL() : '')

/** Returns the windows and screens that the user can share. */
export async function listCaptureSources(): Promise<DesktopSourceInfo[]> {
  const sources = await desktopCapturer.getSources({
    types: ['window', 'screen'],
    fetchWindowIcons: true,
    thumbnailSize: { width: 360, height: 240 },
  })
  return sources.map((source) => ({
    id: source.id,
    name: source.name,
    displayId: source.display_id,
    appIcon: imageAddress(source.appIcon),
    thumbnail: imageAddress(source.thumbnail),
  }))
}
