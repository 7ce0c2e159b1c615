import ScreenShot from 'js-web-screen-shot'
import { placeBars, type Region, type Size } from './placeBars'
import './regionTool.css'

interface Callbacks {
  onCut(imageDataUrl: string): void
  onClose(): void
}

/** Undocumented parts of the tool. All lengths are in image pixels. */
interface ToolInternals {
  fontSize: number
  degreeOfBlur: number
  drawArrow: { draw(context: CanvasRenderingContext2D, ...arrow: [...Line, colour: string, penSize: number]): void }
  data: {
    getBorderSize(): number
    getPenSize(): number
    getToolName(): string
    getCutOutBoxPosition(): Region
  }
}

type Line = [startX: number, startY: number, endX: number, endY: number]

/** Lets the user select a region of the image and draw on it. The result has the image's full resolution. */
export async function openRegionTool(picture: string, { onCut, onClose }: Callbacks): Promise<void> {
  const image = new Image()
  image.src = picture
  // The tool loads the picture again and ignores keys until then. That is fast once it has been decoded.
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  // With the real ratio the tool would crop in CSS pixels, at a lower resolution on dense displays.
  Object.defineProperty(window, 'devicePixelRatio', { value: 1 })
  const tool = new ScreenShot({
    enableWebRtc: false,
    imgSrc: picture,
    canvasWidth: width,
    canvasHeight: height,
    showScreenData: true,
    writeBase64: false,
    hiddenToolIco: { save: true },
    customRightClickEvent: { state: false },
    level: 999,
    completeCallback: onCut,
    closeCallback: onClose,
  })
  fitIntoWindow(tool as unknown as ToolInternals, { width, height })
  addEventListener('keydown', filterKeys, { capture: true })
}

/** Scales the image to the window, and everything that the tool draws to the usual size on dense displays. */
function fitIntoWindow(tool: ToolInternals, picture: Size): void {
  /** Image pixels per CSS pixel. */
  let density = 1
  const { fontSize, degreeOfBlur, data, drawArrow } = tool
  const { getBorderSize, getPenSize } = data
  data.getBorderSize = () => getBorderSize() * density
  /** Wider than a line, or it would hide nothing, and a multiple of the mosaic's tile size. */
  const getMosaicSize = (): number => (3 + Math.round(getPenSize() / 2.5)) * tool.degreeOfBlur
  data.getPenSize = () => (data.getToolName() === 'mosaicPen' ? getMosaicSize() : getPenSize() * density)
  const draw = drawArrow.draw.bind(drawArrow)
  drawArrow.draw = (context, startX, startY, endX, endY, colour) => {
    const line = [startX, startY, endX, endY].map((place) => place / density) as Line
    context.save()
    context.scale(density, density)
    draw(context, ...line, colour, getPenSize())
    context.restore()
  }

  function measure(): void {
    density = Math.max(picture.width / innerWidth, picture.height / innerHeight)
    tool.fontSize = fontSize * density
    tool.degreeOfBlur = Math.round(degreeOfBlur * density)
    setSizes({ density })
  }
  setSizes({ 'picture-width': picture.width, 'picture-height': picture.height })
  measure()
  addEventListener('resize', measure)
  addEventListener('mouseup', () => {
    const { left, top, side } = placeBars(data.getCutOutBoxPosition(), picture, barWidth() * density, density)
    setSizes({ 'bars-left': left, 'bars-top': top, 'bars-side': side })
  })
}

/** Sets CSS variables for `regionTool.css`. */
function setSizes(sizes: Record<string, number>): void {
  for (const [name, value] of Object.entries(sizes)) document.body.style.setProperty(`--${name}`, String(value))
}

/** 0 until a region is selected. */
const barWidth = (): number => document.getElementById('toolPanel')?.offsetWidth ?? 0

/** Hides Enter from the tool before a region is selected. */
function filterKeys(event: KeyboardEvent): void {
  if (event.key === 'Enter' && !barWidth()) event.stopPropagation()
}
