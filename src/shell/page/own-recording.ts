const NEXT_LOOK_MS = 100

/** What the page has recorded since its start. */
const tracks = new Set<MediaStreamTrack>()

/** Has to come before the page's own scripts. */
export function followRecording(): void {
  const { mediaDevices } = navigator
  const open = mediaDevices.getUserMedia.bind(mediaDevices)
  mediaDevices.getUserMedia = async wish => {
    const stream = await open(wish)
    for (const track of stream.getAudioTracks()) tracks.add(track)
    return stream
  }
}

/** Settles as soon as the page records nothing. A track that the page stops does not tell. */
export async function untilSilent(): Promise<void> {
  for (;;) {
    for (const track of tracks) if (track.readyState === 'ended') tracks.delete(track)
    if (tracks.size === 0) return
    await new Promise(resolve => setTimeout(resolve, NEXT_LOOK_MS))
  }
}
