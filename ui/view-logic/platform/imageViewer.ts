import { ElImageViewer } from 'element-plus'
import { type App, type Directive, defineComponent, h } from 'vue'
import { mountModalApp } from './mountModalApp'

const Viewer = defineComponent<{ urlList: string[]; initialIndex: number; closeDialog: () => void }>(
  ({ urlList, initialIndex, closeDialog }) =>
    () =>
      h(ElImageViewer, {
        urlList,
        initialIndex,
        hideOnClickModal: true,
        closeOnPressEscape: true,
        onClose: closeDialog,
      }),
  { props: ['urlList', 'initialIndex', 'closeDialog'] },
)

/** Opens the given pictures in the viewer. */
export const previewImages = (urlList: string[], initialIndex = 0): (() => void) =>
  mountModalApp(Viewer, { urlList, initialIndex })

const groups = new WeakMap<HTMLElement, string>()
const isMarked = (element: HTMLElement): element is HTMLImageElement => groups.has(element)

function open(event: Event): void {
  const clicked = event.currentTarget as HTMLImageElement
  // Collected at each click, because messages come and go.
  const pictures = [...document.querySelectorAll<HTMLImageElement>('img[data-preview]')].filter(
    (picture) => isMarked(picture) && groups.get(picture) === groups.get(clicked),
  )
  previewImages(
    pictures.map((picture) => picture.dataset.preview || picture.src),
    pictures.indexOf(clicked),
  )
}

/** `v-preview="group"` on an image: a click opens it in the viewer together with the others of its group. */
export const vPreview: Directive<HTMLImageElement, string> = {
  mounted(picture, { value }) {
    groups.set(picture, value)
    picture.dataset.preview ??= ''
    picture.addEventListener('click', open)
  },
  updated(picture, { value }) {
    groups.set(picture, value)
  },
  beforeUnmount(picture) {
    groups.delete(picture)
    picture.removeEventListener('click', open)
  },
}

/** Registers the viewer and the directive in a Vue application. */
export const imageViewer = {
  install(app: App): void {
    app.component('ImageViewer', ElImageViewer)
    app.directive('preview', vPreview)
  },
}
