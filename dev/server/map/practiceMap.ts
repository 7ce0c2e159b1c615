/*
 * Defines a small map API inside one function and puts it on `window.AMap`. The map keeps a view
 * and a list of elements with positions; markers and info windows hand it their element through
 * `place`, which redraws everything. Searches and address lookups go through `ask` to the server,
 * and the classes for them appear after `plugin` has been called.
 */
import type {
  AMapApi,
  AMapGeocoder,
  AMapGeolocation,
  AMapInfoWindow,
  AMapMap,
  AMapMarker,
  AMapPlaceSearch,
  AMapPosition,
  MapView,
} from '../../../ui/plugins/map/api/amap'
import type { MapPoint } from '../../../ui/plugins/map/types'
import type { Place } from './places'

/**
 * What the pages load in place of the map service: the calls that the client makes, on an empty grid. Like the real
 * objects, these fail as reactive proxies. It is sent as source text, so nothing outside its body exists.
 */
export function practiceMap(server: string, places: Place[]): void {
  // The text is set as textContent, so a name such as "Tower & Bridge <East>" shows literally
  // instead of being parsed as markup.
  const box = (style: string, text = ''): HTMLElement => {
    const element = document.createElement('div')
    element.style.cssText = `position: absolute; font: 12px sans-serif; color: #475569; white-space: nowrap; ${style}`
    element.textContent = text
    return element
  }

  const ask = async (path: string, values: Record<string, string | number>) => {
    const query = new URLSearchParams(Object.entries(values).map(([name, value]) => [name, String(value)]))
    const { code, data } = await (await fetch(`${server}/maps/${path}?${query}`)).json()
    // The body carries its own code besides the HTTP status. Throwing here is what turns a refusal
    // into the answer 'error' in the callers.
    if (code !== 200) throw new Error(`Refused: ${path}`)
    return data
  }

  class PracticeMap implements AMapMap {
    /**
     * Private fields belong to the object itself, not to a Proxy around it. Calling `on` or
     * `setZoomAndCenter` through a reactive proxy therefore throws a TypeError.
     */
    #element: HTMLElement
    #view: MapView
    #pieces: { element: HTMLElement; position: MapPoint }[] = []

    constructor(element: HTMLElement, view: MapView) {
      this.#element = element
      this.#view = view
      element.style.position = 'relative'
      element.style.overflow = 'hidden'
      const lines = 'transparent 0 39px, #cbd5e1 39px 40px'
      element.append(
        box(
          `inset: 0; cursor: crosshair; background: repeating-linear-gradient(${lines}),
          repeating-linear-gradient(90deg, ${lines}), #f8fafc`,
        ),
        box('top: 8px; left: 8px; padding: 2px 6px; background: #e2e8f0', 'Practice map'),
      )
      for (const { name, lng, lat } of places)
        this.place(box('translate: -2px -50%; pointer-events: none', `· ${name}`), [lng, lat])
    }

    place(element: HTMLElement, position: MapPoint) {
      // Dropping the old entry first lets a second call move an element, and keeps one position
      // per element.
      this.#pieces = this.#pieces.filter((piece) => piece.element !== element)
      this.#pieces.push({ element, position })
      this.#element.append(element)
      this.#draw()
    }

    #scale(): MapPoint {
      // The 360 degrees of the world span 256 pixels at zoom 0 and double with each step: zoom 15
      // gives about 23,302 pixels per degree. The vertical factor is negative because latitude
      // grows upwards but `top` grows downwards; 1.3 is close to the Mercator stretch near
      // latitude 40.
      const pixels = (256 * 2 ** this.#view.zoom) / 360
      return [pixels, -pixels * 1.3]
    }

    #draw() {
      const [x, y] = this.#scale()
      const { clientWidth, clientHeight } = this.#element
      const [lng, lat] = this.#view.center
      for (const { element, position } of this.#pieces) {
        element.style.left = `${clientWidth / 2 + (position[0] - lng) * x}px`
        element.style.top = `${clientHeight / 2 + (position[1] - lat) * y}px`
      }
    }

    on(_event: 'click', listener: (event: { lnglat: AMapPosition }) => void) {
      this.#element.addEventListener('click', ({ clientX, clientY }) => {
        const { left, top, width, height } = this.#element.getBoundingClientRect()
        // Scale and centre are read at the click, so a later `setZoomAndCenter` is taken into
        // account.
        const [x, y] = this.#scale()
        const [lng, lat] = this.#view.center
        // Reverses the sum in `#draw`: at zoom 15, a click 233 pixels right of the middle lies
        // about 0.01 degrees east of the centre.
        const lnglat = { lng: lng + (clientX - left - width / 2) / x, lat: lat + (clientY - top - height / 2) / y }
        listener({ lnglat })
      })
    }

    setZoomAndCenter(zoom: number, center: MapPoint) {
      // Makes a new view, so the object given to the constructor stays unchanged.
      this.#view = { ...this.#view, zoom, center }
      this.#draw()
    }

    add = (marker: AMapMarker) => (marker as PracticeMarker).putOn(this)
    remove = (marker: AMapMarker) => (marker as PracticeMarker).element.remove()
    addControl = () =>
      this.#element.append(box('right: 10px; bottom: 20px; padding: 4px 8px; background: #e2e8f0', '+'))
    destroy = () => this.#element.replaceChildren()
  }

  class PracticeMarker implements AMapMarker {
    element = box(
      `width: 24px; height: 24px; translate: -50% -120%; rotate: 45deg; border: 8px solid #dc2626;
      border-radius: 50% 50% 0 50%; background: white; cursor: pointer`,
    )
    #position: MapPoint

    constructor({ position }: { position: MapPoint }) {
      this.#position = position
      // Leaves the position readable in the page, for example as `data-marker="116.3974,39.9192"`.
      this.element.dataset.marker = position.join()
    }

    putOn = (map: PracticeMap) => map.place(this.element, this.#position)

    on(_event: 'click', listener: () => void) {
      this.element.addEventListener('click', (event) => {
        // The marker lies inside the map's element. Without this, the click would bubble up and
        // also count as a click on the map.
        event.stopPropagation()
        listener()
      })
    }
  }

  class InfoWindow implements AMapInfoWindow {
    #element = box(
      'width: max-content; translate: -50% -100%; padding: 8px 24px 8px 8px; background: white; box-shadow: 0 1px 4px #0006',
    )

    constructor({ content, offset }: { content: HTMLElement; offset: object }) {
      const { x, y } = offset as Pixel
      // The offset goes into the margin because `#draw` overwrites `left` and `top` each time.
      this.#element.style.margin = `${y}px 0 0 ${x}px`
      const close = document.createElement('button')
      close.style.cssText = 'position: absolute; top: 0; right: 6px'
      close.textContent = '×'
      close.onclick = () => this.#element.remove()
      this.#element.append(content, close)
    }

    open = (map: AMapMap, position: MapPoint) => (map as PracticeMap).place(this.#element, position)
  }

  class PlaceSearch implements AMapPlaceSearch {
    #size: number

    constructor({ pageSize }: { pageSize: number }) {
      this.#size = pageSize
    }

    search: AMapPlaceSearch['search'] = (keyword, answer) => {
      // Both handlers go to one `then`, so an exception thrown by `answer` itself doesn't cause a
      // second call with 'error'. An empty result is reported as 'no_data'.
      ask('places', { keyword, size: this.#size }).then(
        (pois) => answer(pois.length ? 'complete' : 'no_data', { poiList: { pois } }),
        () => answer('error', {}),
      )
    }
  }

  class Geocoder implements AMapGeocoder {
    #options: { radius: number; extensions: string }

    constructor(options: { radius: number; extensions: string }) {
      this.#options = options
    }

    getAddress: AMapGeocoder['getAddress'] = ([lng, lat], answer) => {
      ask('address', { lng, lat, ...this.#options }).then(
        (regeocode) => answer('complete', { regeocode }),
        () => answer('error', {}),
      )
    }
  }

  class Geolocation implements AMapGeolocation {
    getCurrentPosition: AMapGeolocation['getCurrentPosition'] = (answer) =>
      navigator.geolocation.getCurrentPosition(
        ({ coords }) => answer('complete', { position: { lng: coords.longitude, lat: coords.latitude } }),
        () => answer('error', {}),
      )
  }

  class Pixel {
    constructor(
      readonly x: number,
      readonly y: number,
    ) {}
  }

  const amap: Omit<AMapApi, 'PlaceSearch' | 'Geocoder' | 'Geolocation'> = {
    Map: PracticeMap,
    Marker: PracticeMarker,
    InfoWindow,
    Pixel,
    plugin: (_names, ready) => {
      // The classes are attached in a later task, just before `ready` runs. Code that uses them
      // without waiting for `plugin` finds them undefined.
      setTimeout(() => {
        Object.assign(amap, { PlaceSearch, Geocoder, Geolocation })
        ready()
      })
    },
  }
  Object.assign(window, { AMap: amap })
}
