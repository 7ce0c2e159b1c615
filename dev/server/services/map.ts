/*
 * Serves a script that draws the map and answers place and address lookups from one fixed list of
 * places. The routes need no signed-in person.
 */
import { distance, places } from '../map/places'
import { practiceMap } from '../map/practiceMap'
import { openTo, Reply } from '../router'

/** The map service. Pages load it as a script. */
export const map = () => [
  openTo('GET /maps', ({ request }) => {
    // The address repeats the Host header, so the script gets the server name that the page itself
    // used.
    const server = `http://${request.headers.host}`
    // The compiler adds calls to a helper that doesn't exist in the page.
    const script = `{
  const __name = (value) => value;
  (${practiceMap})(${JSON.stringify(server)}, ${JSON.stringify(places)})
}`
    return new Reply(200, { 'Content-Type': 'text/javascript; charset=utf-8' }, script)
  }),

  openTo('GET /maps/places', ({ query }) => {
    const keyword = query.get('keyword')?.toLowerCase() ?? ''
    // An empty keyword matches each place. Without a size, Number(null) is 0 and the answer is
    // empty.
    return places
      .filter(({ name, address }) => `${name} ${address}`.toLowerCase().includes(keyword))
      .slice(0, Number(query.get('size')))
      .map(({ name, address, lng, lat }) => ({ name, address: address || [], location: { lng, lat } }))
  }),

  openTo('GET /maps/address', ({ query }) => {
    const position = { lng: Number(query.get('lng')), lat: Number(query.get('lat')) }
    // The filter makes a new array, so sorting by distance leaves the shared list in its order.
    // The nearest place comes first and names the address.
    const near = places
      .filter((place) => distance(position, place) <= Number(query.get('radius')))
      .sort((one, other) => distance(position, one) - distance(position, other))
    const formattedAddress = `${near[0]?.address ?? 'Open country'}, Practice District`
    return query.get('extensions') === 'all' ? { formattedAddress, pois: near } : { formattedAddress }
  }),
]
