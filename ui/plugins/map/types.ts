/** The content of a location message. */
export interface MapLocation {
  name: string
  address: string
  latitude: number
  longitude: number
}

/** A position in the format of the map service. */
export type MapPoint = [longitude: number, latitude: number]
