import { onScopeDispose, shallowRef } from 'vue'
import type { AMapApi, AMapGeocoder, AMapMap, AMapMarker, MapView } from '../api/amap'
import type { MapLocation } from '../types'
import { type FoundPlace, namelessPlace, pointOf, withNearestName } from '../utils/places'
import { usePlaceSearch } from './usePlaceSearch'

/** The initial view, until the user's position is known. */
const START: MapView = { zoom: 13, center: [116.397428, 39.90923], viewMode: '2D', resizeEnable: true }
const ZOOM_OWN_POSITION = 15
const ZOOM_FOUND_PLACE = 16

/** Lets the user pick a place by search or by a click on the map. The marker shows the selected place. */
export function useMapPicker() {
  const selected = shallowRef<MapLocation>()
  const search = usePlaceSearch()
  let current: AMapMap | undefined
  let select = (_place: MapLocation): void => {}
  onScopeDispose(() => {
    current = undefined
  })

  function setUpMap(map: AMapMap, amap: AMapApi): void {
    current = map
    let marker: AMapMarker | undefined
    let geocoder: AMapGeocoder | undefined

    select = (place) => {
      if (marker) map.remove(marker)
      marker = new amap.Marker({ position: pointOf(place) })
      map.add(marker)
      selected.value = place
    }

    map.on('click', ({ lnglat: { lng, lat } }) => {
      const place = namelessPlace([lng, lat])
      select(place)
      search.endSearch()
      geocoder?.getAddress(pointOf(place), (status, result) => {
        const isSelected = selected.value === place
        if (isSelected && status === 'complete' && result.regeocode)
          selected.value = withNearestName(place, result.regeocode)
      })
    })

    amap.plugin(['AMap.PlaceSearch', 'AMap.Geolocation', 'AMap.Geocoder'], () => {
      if (current !== map) return
      geocoder = new amap.Geocoder({ radius: 300, extensions: 'all' })
      search.setService(new amap.PlaceSearch({ pageSize: 8, pageIndex: 1 }))
      findUser(map, amap)
    })
  }

  function findUser(map: AMapMap, amap: AMapApi): void {
    const control = new amap.Geolocation({
      enableHighAccuracy: true,
      timeout: 8000,
      position: 'RB',
      offset: [10, 20],
      zoomToAccuracy: true,
      showMarker: true,
      showCircle: false,
    })
    map.addControl(control)
    control.getCurrentPosition((status, result) => {
      // Don't move the map if the user has selected a place already.
      if (status !== 'complete' || !result.position || current !== map || selected.value) return
      map.setZoomAndCenter(ZOOM_OWN_POSITION, [result.position.lng, result.position.lat])
    })
  }

  return {
    ...search,
    selected,
    start: START,
    setUpMap,
    choose({ name, address, position }: FoundPlace): void {
      if (!current || !position) return
      const [longitude, latitude] = position
      current.setZoomAndCenter(ZOOM_FOUND_PLACE, position)
      select({ name, address, longitude, latitude })
      search.endSearch(name)
    },
  }
}
