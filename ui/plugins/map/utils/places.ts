import { readRecord, readText } from '@/utils/readRecord'
import type { AMapAddress, AMapPlace } from '../api/amap'
import type { MapLocation, MapPoint } from '../types'

const firstText = (...values: unknown[]): string => values.map(readText).find(Boolean) ?? ''

export const pointOf = ({ longitude, latitude }: MapLocation): MapPoint => [longitude, latitude]

/** Names a position by its coordinates. */
export function namelessPlace([longitude, latitude]: MapPoint): MapLocation {
  const text = `${longitude.toFixed(5)}, ${latitude.toFixed(5)}`
  return { name: text, address: text, longitude, latitude }
}

/** Names a position by the nearest place, crossing, road or district. */
export function withNearestName(place: MapLocation, found: AMapAddress): MapLocation {
  const address = firstText(found.formattedAddress, place.address)
  return { ...place, name: nearestName(found) || address, address }
}

function nearestName({ pois, crosses, roads, addressComponent: area }: AMapAddress): string {
  if (pois?.[0]) return readText(pois[0].name)
  if (crosses?.[0]) return firstText(crosses[0].crossings, crosses[0].first_road_name)
  if (roads?.[0]) return readText(roads[0].name)
  return firstText(area?.neighborhood?.name, area?.streetNumber?.street, area?.township)
}

/** A place from a search or a message. Without a position it can't be selected. */
export interface FoundPlace {
  name: string
  address: string
  position?: MapPoint
}

export const toFoundPlace = ({ name, address, district, location }: AMapPlace): FoundPlace => ({
  name: readText(name),
  address: firstText(address, district),
  position: location ? [location.lng, location.lat] : undefined,
})

// Accepts numbers and texts that begin with a number.
const numberOf = (value: unknown): number => (typeof value === 'number' ? value : Number.parseFloat(readText(value)))

/** Reads the place from a message. Other clients may send anything: invalid fields are left out. */
export function readLocation(extend: unknown): FoundPlace {
  const { name, address, longitude, latitude } = readRecord(extend)
  const position: MapPoint = [numberOf(longitude), numberOf(latitude)]
  return {
    name: readText(name),
    address: readText(address),
    position: position.every(Number.isFinite) ? position : undefined,
  }
}
