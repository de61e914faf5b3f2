/** For a press in the middle of which its window goes. */
export async function lastPress(press: Promise<void>): Promise<void> {
  await press.catch((error: Error) => {
    if (!/the (page|browser) has ended$/.test(error.message)) throw error
  })
}
