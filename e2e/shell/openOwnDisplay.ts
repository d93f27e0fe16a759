import { setup } from '../display'

/** A display for one test file, whose windows alone then get the keys that it presses. */
export async function openOwnDisplay(): Promise<() => void> {
  const { DISPLAY } = process.env
  delete process.env.DISPLAY
  const close = await setup()
  return () => {
    close?.()
    if (DISPLAY) process.env.DISPLAY = DISPLAY
    else delete process.env.DISPLAY
  }
}
