import type { MapPoint } from '../types'

/**
 * The part of the map service's script that the client uses. Its objects break as reactive proxies: keep them
 * out of refs.
 */
export interface AMapApi {
  Map: new (element: HTMLElement, options: MapView) => AMapMap
  Marker: new (options: { position: MapPoint; animation?: 'AMAP_ANIMATION_DROP' }) => AMapMarker
  InfoWindow: new (options: { content: HTMLElement; offset: object }) => AMapInfoWindow
  Pixel: new (x: number, y: number) => object
  PlaceSearch: new (options: { pageSize: number; pageIndex: number }) => AMapPlaceSearch
  /** Returns places, crossings and roads only with `extensions: 'all'`. */
  Geocoder: new (options: {
    radius: number
    extensions: 'all'
  }) => AMapGeocoder
  Geolocation: new (options: Readonly<Record<string, unknown>>) => AMapGeolocation
  /** Loads the three classes above. */
  plugin(names: string[], ready: () => void): void
}

export interface MapView {
  zoom: number
  center: MapPoint
  viewMode?: '2D'
  resizeEnable?: boolean
  mapStyle?: string
}

export interface AMapPosition {
  lng: number
  lat: number
}

/** The result is valid only with the status "complete". */
type Answer<Result> = (status: string, result: Result) => void

export interface AMapMap {
  on(event: 'click', listener: (event: { lnglat: AMapPosition }) => void): void
  setZoomAndCenter(zoom: number, center: MapPoint): void
  add(marker: AMapMarker): void
  remove(marker: AMapMarker): void
  addControl(control: AMapGeolocation): void
  destroy(): void
}

export interface AMapMarker {
  on(event: 'click', listener: () => void): void
}

export interface AMapInfoWindow {
  open(map: AMapMap, position: MapPoint): void
}

export interface AMapPlaceSearch {
  search(keyword: string, answer: Answer<{ poiList?: { pois?: AMapPlace[] } }>): void
}

export interface AMapGeocoder {
  getAddress(position: MapPoint, answer: Answer<{ regeocode?: AMapAddress }>): void
}

export interface AMapGeolocation {
  getCurrentPosition(answer: Answer<{ position?: AMapPosition }>): void
}

/** The service sends an empty array for a missing text. */
type Text = string | []

export interface AMapPlace {
  name?: Text
  address?: Text
  district?: Text
  location?: AMapPosition | null
}

/** The surroundings of a position. */
export interface AMapAddress {
  formattedAddress?: Text
  pois?: { name?: Text }[]
  crosses?: { crossings?: Text; first_road_name?: Text }[]
  roads?: { name?: Text }[]
  addressComponent?: {
    neighborhood?: { name?: Text }
    streetNumber?: { street?: Text }
    township?: Text
  }
}
