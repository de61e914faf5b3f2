/** A rising fifth and its octave: hertz, and the second at which the tone is struck. */
const TONES = [
  [659.26, 0],
  [987.77, 0.11],
  [1318.51, 0.22],
] as const
const LOUDNESS = 0.12
const RISE_SECONDS = 0.008
const FADE_SECONDS = 0.7

let isPlaying = false

/** The sound of an alarm. Alarms that come together ring once. */
export function playChime(): void {
  if (isPlaying) return
  isPlaying = true
  const audio = new AudioContext()
  const tones = TONES.map(([frequency, start]) => strike(audio, frequency, audio.currentTime + start))
  tones.at(-1)!.onended = () => {
    isPlaying = false
    // An open context keeps the sound card awake.
    void audio.close()
  }
}

function strike(audio: AudioContext, frequency: number, start: number): OscillatorNode {
  const tone = new OscillatorNode(audio, { frequency })
  const envelope = new GainNode(audio, { gain: 0 })
  envelope.gain
    .setValueAtTime(0, start)
    .linearRampToValueAtTime(LOUDNESS, start + RISE_SECONDS)
    .exponentialRampToValueAtTime(LOUDNESS / 1000, start + FADE_SECONDS)
  tone.connect(envelope).connect(audio.destination)
  tone.start(start)
  tone.stop(start + FADE_SECONDS)
  return tone
}
