import { closeMicrophone } from './microphones'
import { SILENT_LEVELS } from './transcription-store'
import { TRANSCRIPTION_SAMPLE_RATE } from './worker/transcription-messages'

export interface Recording {
  /** Ends it and closes the microphone, as `discard` does. */
  keep(): Promise<Blob>
  discard(): void
}

const SLICE_MS = 250

/** Records until it is told to end, and closes the microphone then. `onLevels` gets the bars of a meter, up to 1. */
export function startRecording(stream: MediaStream, onLevels: (levels: number[]) => void): Recording {
  try {
    return record(stream, onLevels)
  } catch (failure) {
    closeMicrophone(stream)
    throw failure
  }
}

function record(stream: MediaStream, onLevels: (levels: number[]) => void): Recording {
  const slices: Blob[] = []
  const recorder = new MediaRecorder(stream)
  const stopped = new Promise(resolve => recorder.addEventListener('stop', resolve))
  recorder.addEventListener('dataavailable', ({ data }) => slices.push(data))
  recorder.start(SLICE_MS)
  const endMeter = measureLevels(stream, onLevels)
  const discard = () => {
    endMeter()
    recorder.stop()
    closeMicrophone(stream)
  }
  return {
    discard,
    async keep() {
      discard()
      await stopped
      return new Blob(slices, { type: recorder.mimeType })
    },
  }
}

function measureLevels(stream: MediaStream, onLevels: (levels: number[]) => void): () => void {
  const context = new AudioContext()
  const analyser = new AnalyserNode(context, { fftSize: 64 })
  context.createMediaStreamSource(stream).connect(analyser)
  const frequencies = new Uint8Array(analyser.frequencyBinCount)
  const measure = () => {
    analyser.getByteFrequencyData(frequencies)
    onLevels(SILENT_LEVELS.map((least, bar) => Math.max(least, frequencies[bar]! / 255)))
    frame = requestAnimationFrame(measure)
  }
  let frame = requestAnimationFrame(measure)
  return () => {
    cancelAnimationFrame(frame)
    void context.close()
  }
}

/** The samples as the speech model wants them. */
export async function decodeRecordingToMono16k(recording: Blob): Promise<Float32Array<ArrayBuffer>> {
  // Decoding brings the samples to the rate of its context, and this one needs no loudspeaker.
  const decoder = new OfflineAudioContext(1, 1, TRANSCRIPTION_SAMPLE_RATE)
  const decoded = await decoder.decodeAudioData(await recording.arrayBuffer())
  const mixer = new OfflineAudioContext(1, decoded.length, TRANSCRIPTION_SAMPLE_RATE)
  const source = new AudioBufferSourceNode(mixer, { buffer: decoded })
  source.connect(mixer.destination)
  source.start()
  return (await mixer.startRendering()).getChannelData(0)
}
