/** A name that leads nowhere. A request to it makes Chromium log in at our proxy, which answers it itself. */
export const LOGIN_HOST = 'login.invalid'
