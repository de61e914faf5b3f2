/** Reaches the site as the exception of this name with which its call fails. */
export class PasskeyError extends Error {
  constructor(
    override readonly name: string,
    message: string,
  ) {
    super(message)
  }
}
