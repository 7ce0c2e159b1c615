/** A place as its message carries it. */
export interface MapLocation {
  name: string
  address: string
  latitude: number
  longitude: number
}

/** What a map is told of a position. */
export type MapPoint = [longitude: number, latitude: number]
