// Keeps the language preset as it stood when this script ran, and stops the load once if
// localStorage asks for it; the flag goes first, so the next load runs through.
globalThis.presetAtStart = pageShell.presets.language

if (localStorage.isToStop) {
  delete localStorage.isToStop
  stop()
}
