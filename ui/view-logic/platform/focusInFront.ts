import { nextTick } from 'vue'

/** Dialogs, drawers, pictures, calls and meetings over the page. A closing one no longer covers anything. */
const LAYERS = ['.el-overlay', '.el-image-viewer__wrapper', '.floating-drawer']
  .map((layer) => `${layer}:not([class*="-leave-active"])`)
  .join()

const TEXT_FIELDS = ['input:not([type=checkbox], [type=radio], [type=file])', 'textarea']
  .map((field) => `${field}:not(:disabled, :read-only)`)
  .join()

/** A field beside a drawer stays usable while this much of its first line is visible. */
const USABLE_WIDTH_PX = 120

/** By open layer. */
const lastFocused = new Map<Element, HTMLElement>()

const isVisible = (element: Element): boolean => element.getClientRects().length > 0

const findLayers = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>(LAYERS)].filter(isVisible)

/** Returns a function that returns true once another dialog, drawer or call has opened. */
export function watchOpenings(): () => boolean {
  const earlier = new Set(findLayers())
  return () => findLayers().some((layer) => !earlier.has(layer))
}

/** What is in front has the higher level: the outermost z-index decides. */
export function levelOf(element: Element): number {
  let level = 0
  for (let at: Element | null = element; at; at = at.parentElement) {
    level = Number.parseInt(getComputedStyle(at).zIndex, 10) || level
  }
  return level
}

/** The front layer over an element. Layers reach the window's right edge, so their left edge tells what is beside them. */
function layerOver(element: Element): HTMLElement | undefined {
  const { left, width } = element.getBoundingClientRect()
  const beginning = left + Math.min(width / 2, USABLE_WIDTH_PX)
  const over = findLayers().filter((layer) => !layer.contains(element) && layer.offsetLeft < beginning)
  const [front] = over.sort((one, other) => levelOf(other) - levelOf(one))
  return front && levelOf(front) > levelOf(element) ? front : undefined
}

/** Returns true if keys are not for this element: a layer, a film or an open menu is in front of it. */
export const isCovered = (element: Element): boolean =>
  document.querySelector('dialog:modal, [popover]') !== null || layerOver(element) !== undefined

/** Takes the focus from a covered element and gives it to the layer in front, where it was before. */
export function moveFocusToFront(): void {
  const { activeElement } = document
  const layer = activeElement && layerOver(activeElement)
  if (!layer) return
  const container = layer.matches('[tabindex]') ? layer : layer.querySelector<HTMLElement>('[tabindex="-1"]')
  for (const target of [lastFocused.get(layer), container]) {
    target?.focus({ preventScroll: true })
    if (layer.contains(document.activeElement)) return
  }
  if (activeElement instanceof HTMLElement) activeElement.blur()
}

/** Call it when a layer gets the focus. If that is on the layer itself, moves it to the first text field. */
function focusFirstField(layer: Element): void {
  const { activeElement } = document
  if (!layer.contains(activeElement) || !activeElement?.matches('[tabindex="-1"]')) return
  const fields = [...layer.querySelectorAll<HTMLElement>(TEXT_FIELDS)]
  fields.find(isVisible)?.focus({ preventScroll: true })
}

/** More than any view needs that opens or closes. */
const MAX_CORRECTIONS = 10

/** No key reaches a covered field, whichever code focuses it: words would go to a recipient that the user doesn't see. */
export function keepFocusInFront(): void {
  /**
   * How often the focus was moved since the user's last key or press. Without a limit, this function and code that always
   * takes the focus back would never end.
   */
  let corrections = 0

  document.addEventListener('focusin', async ({ target, relatedTarget }) => {
    const layer = target instanceof HTMLElement && target.closest(LAYERS)
    const isEntered =
      layer && (!lastFocused.has(layer) || (relatedTarget instanceof Node && !layer.contains(relatedTarget)))
    if (layer) lastFocused.set(layer, target)
    // A dialog gives the focus back just before it begins to close.
    await nextTick()
    for (const known of lastFocused.keys()) {
      if (!known.matches(LAYERS) || !isVisible(known)) lastFocused.delete(known)
    }
    if (corrections === MAX_CORRECTIONS) return
    const { activeElement } = document
    moveFocusToFront()
    if (isEntered) focusFirstField(layer)
    if (document.activeElement !== activeElement) corrections++
  })

  window.addEventListener('pointerdown', () => (corrections = 0), { capture: true })
  window.addEventListener(
    'keydown',
    (event) => {
      // After too many corrections the focus may be in a covered field: keep the key from it.
      const mayBeCovered = corrections === MAX_CORRECTIONS
      corrections = 0
      if (!mayBeCovered || !document.activeElement || !layerOver(document.activeElement)) return
      event.preventDefault()
      event.stopImmediatePropagation()
      moveFocusToFront()
    },
    { capture: true },
  )
}
