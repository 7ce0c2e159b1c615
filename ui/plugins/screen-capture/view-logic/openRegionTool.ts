import ScreenShot from 'js-web-screen-shot'
import { placeBars, type Region, type Size } from './placeBars'
import './regionTool.css'

interface Ends {
  onCut(imageDataUrl: string): void
  onClose(): void
}

/** What the tool keeps to itself, all of it in pixels of the picture. */
interface Inside {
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

/** Lets the user choose a region of the picture and draw on it. What is cut out has the picture's own pixels. */
export async function openRegionTool(picture: string, { onCut, onClose }: Ends): Promise<void> {
  const image = new Image()
  image.src = picture
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  // On a dense display the tool would count in pixels of the page, and lose those between them.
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
  fitIntoWindow(tool as unknown as Inside, { width, height })
  addEventListener('keydown', keepKeys, { capture: true })
}

/** The picture is as large as the window, and what the tool draws as large as on any other display. */
function fitIntoWindow(tool: Inside, picture: Size): void {
  /** Pixels of the picture to one of the page. */
  let density = 1
  const { fontSize, degreeOfBlur, data, drawArrow } = tool
  const { getBorderSize, getPenSize } = data
  data.getBorderSize = () => getBorderSize() * density
  /** As thin as a line, a mosaic would hide nothing. It consists of whole pieces. */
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

/** For the style sheet. */
function setSizes(sizes: Record<string, number>): void {
  for (const [name, value] of Object.entries(sizes)) document.body.style.setProperty(`--${name}`, String(value))
}

/** The tools are shown once there is a region. */
const barWidth = (): number => document.getElementById('toolPanel')?.offsetWidth ?? 0

/** Keys that belong to an input method, and Enter before there is a region, are none of the tool's business. */
function keepKeys(event: KeyboardEvent): void {
  if (event.isComposing || (event.key === 'Enter' && !barWidth())) event.stopPropagation()
}
