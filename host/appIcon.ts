import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { app, type NativeImage, nativeImage } from 'electron'
import { isMacOS, PROJECT_ROOT } from './config'

const MAC_ICON_LIMIT = 512

/** Finds a file of `resources`. Its place depends on how the client was packaged. */
export function resolvePackagedResource(...segments: string[]): string {
  const first = join(PROJECT_ROOT, 'resources', ...segments)
  const found = [
    first,
    join(app.getAppPath(), 'resources', ...segments),
    join(process.resourcesPath, 'app.asar.unpacked', 'resources', ...segments),
    join(process.resourcesPath, 'resources', ...segments),
    join(process.resourcesPath, ...segments),
  ].find((path) => existsSync(path))
  if (!found) console.warn('[appIcon] Packaged resource fallback:', first)
  return found ?? first
}

export const getAppIconPngPath = (): string =>
  app.isPackaged ? resolvePackagedResource('icon.png') : join(PROJECT_ROOT, 'resources/icon.png')

export function getAppIconPath(): string {
  const macIcon = join(app.isPackaged ? process.resourcesPath : join(PROJECT_ROOT, 'resources'), 'icon.icns')
  return isMacOS && existsSync(macIcon) ? macIcon : getAppIconPngPath()
}

export function getAppNativeImage(): NativeImage {
  let image = nativeImage.createFromPath(getAppIconPath())
  if (image.isEmpty()) image = nativeImage.createFromPath(getAppIconPngPath())
  if (image.isEmpty()) {
    console.warn('[appIcon] Failed to load icon:', getAppIconPath(), getAppIconPngPath())
    return image
  }
  const { width, height } = image.getSize()
  if (!isMacOS || (width <= MAC_ICON_LIMIT && height <= MAC_ICON_LIMIT)) return image
  return image.resize({ width: MAC_ICON_LIMIT, height: MAC_ICON_LIMIT, quality: 'best' })
}
