import { type UserInfo, userInfo } from 'node:os'

/** What the system knows of the account. Containers run programs under numbers that it has never heard of. */
export function accountRecord(): UserInfo<string> | undefined {
  try {
    return userInfo()
  } catch {
    return undefined
  }
}
