/** All that pages of the application learn of a login. */
export interface ListedLogin {
  id: string
  origin: string
  username: string
}

export interface SavedLogin extends ListedLogin {
  password: string
}

/** A login to be saved; its origin may be any address on the site. */
export interface LoginInput {
  origin: string
  username: string
  password: string
}

const LONGEST_USERNAME = 2000
const LONGEST_PASSWORD = 16_000

export function isUsername(value: unknown): value is string {
  return typeof value === 'string' && value.length <= LONGEST_USERNAME
}

export function isPassword(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= LONGEST_PASSWORD
}
