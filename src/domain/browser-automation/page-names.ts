/** Names by which our scripts find each other in a page. Partitions, the bridge and the tool are called "quilfen". */

/** The worlds of agents' scripts. Chromium gives the same one for a name as long as the document lives. */
export const TOP_WORLD = 'quillfen-top'
export const FRAME_WORLD = 'quillfen-agent'

/** What we draw into a page for an agent or its user carries an attribute that begins like this. */
export const AGENT_OWNED_PREFIX = 'data-quillfen-agent-'
export const MARKS_ATTRIBUTE = `${AGENT_OWNED_PREFIX}marks`
export const CURSOR_ATTRIBUTE = `${AGENT_OWNED_PREFIX}cursor`
export const REDACTION_ATTRIBUTE = `${AGENT_OWNED_PREFIX}redaction`

/** The preset that names the events of `password-memory`. Sites must not guess it. */
export const PASSWORD_MEMORY_PRESET = 'passwordMemory'

/** Marks the file input that is about to get an agent's files. */
export const UPLOAD_TARGET_ATTRIBUTE = 'data-quillfen-upload-target'
