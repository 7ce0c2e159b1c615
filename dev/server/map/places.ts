/**
 * Supplies a fixed list of places with coordinates in degrees, and a function that measures the
 * metres between two points. Some entries have an empty address, markup characters or very long
 * text, so code that shows them has to cope with these.
 */
export interface Place {
  name: string
  address: string
  lng: number
  lat: number
}

/** Fictional places around the initial position of the map. */
export const places: Place[] = [
  { name: 'North Gate', address: '1 Lime Avenue', lng: 116.3974, lat: 39.9192 },
  { name: 'Old Town Station', address: '12 Harbour Street', lng: 116.4081, lat: 39.9046 },
  { name: 'Harbour Café', address: '14 Harbour Street', lng: 116.4102, lat: 39.9052 },
  { name: 'Tower & Bridge <East>', address: '<b>Quay</b> 7', lng: 116.4246, lat: 39.9117 },
  { name: 'Library of Things', address: '', lng: 116.3862, lat: 39.9013 },
  {
    name: 'International Conference Centre for Sustainable Regional Development, South Entrance',
    address: 'Boulevard of the Twenty-Seventh of September 128–130, third courtyard, entrance behind the fountain',
    lng: 116.3765,
    lat: 39.9128,
  },
  { name: '青禾科技园', address: '学院路 88 号', lng: 116.3921, lat: 39.9086 },
  { name: '河畔公园', address: '河畔路', lng: 116.4158, lat: 39.9184 },
  { name: '图书馆', address: '学院路 20 号', lng: 116.3899, lat: 39.9052 },
  { name: '老火车站', address: '站前街 1 号', lng: 116.4037, lat: 39.9001 },
  { name: '北山步道入口', address: '北山路尽头', lng: 116.3842, lat: 39.9215 },
  { name: '图书馆东门', address: '学院路 22 号', lng: 116.3912, lat: 39.9049 },
]

/**
 * This holds for a degree of latitude; a degree of longitude is this long at the equator only.
 */
const METRES_PER_DEGREE = 111_320

/**
 * Treats the ground as flat, which suits distances within a city. At latitude 39.9 the cosine is
 * about 0.767, so 0.01 degrees east is about 854 metres.
 */
export function distance(one: Omit<Place, 'name' | 'address'>, { lng, lat }: Place): number {
  const east = (lng - one.lng) * Math.cos((one.lat * Math.PI) / 180)
  return Math.hypot(east, lat - one.lat) * METRES_PER_DEGREE
}
