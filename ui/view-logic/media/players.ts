/** Plays tracks in a media element, on the chosen speaker. Does not interrupt an element that already plays them. */
export function play(
  player: HTMLMediaElement,
  tracks: readonly (MediaStreamTrack | undefined)[],
  speaker: string | undefined = '',
): void {
  const wanted = tracks.filter((track) => track !== undefined)
  const current = player.srcObject instanceof MediaStream ? player.srcObject.getTracks() : []
  const isPlaying = wanted.length === current.length && wanted.every((track) => current.includes(track))
  if (!isPlaying) player.srcObject = wanted.length ? new MediaStream(wanted) : null

  // The library switches the speaker only for elements that it attached itself. Without an audio track switching fails.
  if (player.sinkId === speaker || !wanted.some(({ kind }) => kind === 'audio')) return
  player.setSinkId(speaker).catch((error: unknown) => console.error('Speaker not used:', error))
}

/** Removes the stream from elements that are about to unmount: the browser would keep them and the call in memory. */
export function release(...players: (HTMLMediaElement | null | undefined)[]): void {
  for (const player of players) if (player) player.srcObject = null
}
