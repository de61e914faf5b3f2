/** How a client asks for a browser profile that another client may hold: take it, ask for it or force it. */
export type ProfileLeaseMode = 'if-free' | 'request-handoff' | 'force'
