import { type Component, defineAsyncComponent, h, type VNode } from 'vue'

const emptyCard = (): VNode => h('div', { class: 'message-card', style: { height: '10.4rem' } })

/**
 * The view of a message that is loaded when the first one shows. Until then something as high holds its place, so that
 * the conversation stays where it is.
 */
export const asyncMessageView = (load: () => Promise<{ default: Component }>, holdPlace = emptyCard): Component =>
  defineAsyncComponent({ loader: load, loadingComponent: holdPlace, delay: 0 })
