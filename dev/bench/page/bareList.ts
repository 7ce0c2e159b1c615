import { createApp, defineComponent, h, onMounted, ref, useTemplateRef } from 'vue'
import { timeToSee } from './frames'

const COUNT = 150
const ROW_HEIGHT = 60
const OVERSCAN = 8

/** A minimal list that starts at its end and renders only the rows near the viewport. */
const BareList = defineComponent(() => {
  const scroller = useTemplateRef<HTMLElement>('scroller')
  const first = ref(0)
  const last = ref(0)
  onMounted(() => {
    const element = scroller.value
    if (!element) return
    element.scrollTop = element.scrollHeight
    first.value = Math.floor(element.scrollTop / ROW_HEIGHT) - OVERSCAN
    last.value = COUNT
  })
  const row = (index: number) => h('li', { key: index, id: `bare-${index}`, style: `height: ${ROW_HEIGHT}px` })
  const rows = () => Array.from({ length: last.value - first.value }, (_, place) => row(first.value + place))
  return () =>
    h(
      'div',
      { ref: 'scroller', style: 'position: fixed; inset: 0; z-index: 9999; overflow: auto; background: white' },
      [h('ul', { style: `height: ${COUNT * ROW_HEIGHT}px; padding-top: ${first.value * ROW_HEIGHT}px` }, rows())],
    )
})

/** Returns the milliseconds until the last row is visible. */
export async function openBareList(): Promise<number> {
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(BareList)
  const time = await timeToSee(`#bare-${COUNT - 1}`, () => app.mount(place))
  app.unmount()
  place.remove()
  return time
}
