/** Gives a player its tracks, and the speakers to play them through; one that has them already goes on without a break. */
export function play(
  player: HTMLMediaElement,
  tracks: readonly (MediaStreamTrack | undefined)[],
  speaker: string | undefined = '',
): void {
  const wanted = tracks.filter((track) => track !== undefined)
  const current = player.srcObject instanceof MediaStream ? player.srcObject.getTracks() : []
  const isPlaying = wanted.length === current.length && wanted.every((track) => current.includes(track))
  if (!isPlaying) player.srcObject = wanted.length ? new MediaStream(wanted) : null

  // The media library moves only the players that it has filled itself. Those without a sound can't be moved.
  if (player.sinkId === speaker || !wanted.some(({ kind }) => kind === 'audio')) return
  player.setSinkId(speaker).catch((error: unknown) => console.error('Speaker not used:', error))
}

/**
 * Takes the stream from players that are about to leave the page. The browser would keep those that have one, and with
 * them the whole call.
 */
export function release(...players: (HTMLMediaElement | null | undefined)[]): void {
  for (const player of players) if (player) player.srcObject = null
}
