/** Gives a player other tracks; one that plays these already goes on without a break. */
export function play(player: HTMLMediaElement, tracks: readonly (MediaStreamTrack | undefined)[]): void {
  const wanted = tracks.filter((track) => track !== undefined)
  const current = player.srcObject instanceof MediaStream ? player.srcObject.getTracks() : []
  if (wanted.length === current.length && wanted.every((track) => current.includes(track))) return
  player.srcObject = wanted.length ? new MediaStream(wanted) : null
}

/** Moves a player to another speaker: the media library moves only those that it has filled itself. */
export const playThrough = (player: HTMLMediaElement | null | undefined, speaker = ''): void => {
  player?.setSinkId(speaker).catch((error: unknown) => console.error('Speaker not used:', error))
}
