import { errorMessage } from '../../../domain/error-message'
import { t } from '../../../locales/i18n'
import { featureStore } from '../../model/state/feature-store'

/** The audio inputs of this computer, null until they are known. Their names are empty until one has been used. */
export const microphones = featureStore<{ list: readonly MediaDeviceInfo[] | null }>(() => ({ list: null }))

export function followMicrophones(): () => void {
  const { mediaDevices } = navigator
  void readMicrophones()
  mediaDevices.addEventListener('devicechange', readMicrophones)
  return () => mediaDevices.removeEventListener('devicechange', readMicrophones)
}

/** Makes the system ask the user where it does so, and reads the list with its names. */
export async function requestMicrophoneAccess(): Promise<void> {
  if (!(await quilfen.requestMicrophoneAccess())) throw new Error(t('shell.transcription.microphoneBlocked'))
  try {
    closeMicrophone(await navigator.mediaDevices.getUserMedia({ audio: true }))
  } catch (failure) {
    throw new Error(microphoneFailure(failure) || errorMessage(failure), { cause: failure })
  }
  await readMicrophones()
}

/** Fails like the browser, also when the system refuses it. */
export async function openMicrophone(deviceId: string): Promise<MediaStream> {
  return navigator.mediaDevices.getUserMedia({
    audio: {
      ...(deviceId !== 'default' && { deviceId: { exact: deviceId } }),
      channelCount: 1,
      echoCancellation: true,
      noiseSuppression: true,
    },
  })
}

export function closeMicrophone(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** What went wrong on the way to a recording, in words. */
export function microphoneFailure(failure: unknown): string {
  switch (failure instanceof DOMException ? failure.name : '') {
    case 'NotFoundError':
    // The chosen one is not there, but others are.
    case 'OverconstrainedError':
      return t('shell.transcription.noMicrophone')
    case 'NotAllowedError':
      return t('shell.transcription.allowMicrophone')
    default:
      return ''
  }
}

async function readMicrophones(): Promise<void> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  microphones.setState({ list: devices.filter(({ kind }) => kind === 'audioinput') })
}
