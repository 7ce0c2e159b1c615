import { type Component, defineAsyncComponent, h, type VNode } from 'vue'

const emptyCard = (): VNode => h('div', { class: 'message-card', style: { height: '10.4rem' } })

/**
 * Loads the component of a message when it is first shown, with a placeholder of the same height so that the list
 * doesn't jump.
 */
export const asyncMessageView = (load: () => Promise<{ default: Component }>, placeholder = emptyCard): Component =>
  defineAsyncComponent({ loader: load, loadingComponent: placeholder, delay: 0 })
