import { onScopeDispose, type Ref, ref } from 'vue'
import type { AMapApi, AMapMap, MapView } from '../api/amap'
import { loadAmapScript } from '../api/loadAmapScript'

/** Puts onto a new map what belongs there. */
export type Furnish = (map: AMapMap, amap: AMapApi) => void

/** A map in an element. The service may come late: by then the element must still be there. */
export function useMap(element: Readonly<Ref<HTMLElement | null>>, furnish: Furnish) {
  const state = ref<'none' | 'loading' | 'shown' | 'failed'>('none')
  let map: AMapMap | undefined

  function close(): void {
    map?.destroy()
    map = undefined
    state.value = 'none'
  }
  onScopeDispose(close)

  async function initMap(view: MapView): Promise<void> {
    const place = element.value
    if (!place) return
    close()
    state.value = 'loading'
    try {
      const amap = await loadAmapScript()
      if (element.value !== place) return
      map = new amap.Map(place, view)
      furnish(map, amap)
      state.value = 'shown'
    } catch (error) {
      console.error('Map not shown:', error)
      if (element.value !== place) return
      close()
      state.value = 'failed'
    }
  }

  return { state, initMap, close }
}
