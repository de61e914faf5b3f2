import { request } from './channel'

/** Paths are absolute paths on the window's machine. What is granted ends with the page. */
export const previewChannels = {
  /**
   * An address under which the page reads the file's bytes. A remote file is first copied to this computer, which
   * `cancelFileOperations` ends by the id. A large one has to be asked for.
   */
  mediaSource:
    request<(path: string, transferId: string, isAskedFor: boolean) => string>('file:media-source'),
  releaseMediaSource: request<(address: string) => void>('file:release-media-source'),
  /**
   * A web address that shows an HTML file together with what it refers to. Tabs that have kept an earlier one, which
   * has ended, are led there.
   */
  htmlPreviewURL: request<(path: string, earlierURL?: string) => string>('file:html-preview-url'),
}
