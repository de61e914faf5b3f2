/** How a document is read, for the window as for its pictures. */
export const PDF_SETTINGS = {
  useWorkerFetch: false,
  isEvalSupported: false,
  enableXfa: false,
  verbosity: 0,
}
