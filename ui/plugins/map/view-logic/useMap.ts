import { onScopeDispose, type Ref, ref } from 'vue'
import type { AMapApi, AMapMap, MapView } from '../api/amap'
import { loadAmapScript } from '../api/loadAmapScript'

/** Adds markers and listeners to a new map. */
export type SetUpMap = (map: AMapMap, amap: AMapApi) => void

/** Shows a map in an element, unless the element is gone when the map service has loaded. */
export function useMap(element: Readonly<Ref<HTMLElement | null>>, setUpMap: SetUpMap) {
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
      setUpMap(map, amap)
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
