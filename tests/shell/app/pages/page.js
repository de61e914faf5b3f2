globalThis.presetAtStart = pageShell.presets.language
