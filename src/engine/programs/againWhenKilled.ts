/** Nobody here has ended it: the system does so when memory runs out, and so can the user. */
export class KilledProgram extends Error {}

/** By any other signal, a program ends through a fault of its own, which it would have again. */
const KILLS: readonly unknown[] = ['SIGINT', 'SIGKILL', 'SIGTERM']
export const isKill = (signal: string | null | undefined) => KILLS.includes(signal)

/** How often work is tried whose program is killed each time. */
export const MOST_TRIES = 3

/** Does the work again when its program was killed. It must be able to begin anew. */
export async function againWhenKilled<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
  for (let triesLeft = MOST_TRIES - 1; ; triesLeft--) {
    try {
      return await work()
    } catch (error) {
      demandAnotherTry(error, triesLeft)
    }
  }
}

/** Throws the error unless the work is to begin anew. `triesLeft` are those after the one that has failed. */
export function demandAnotherTry(error: unknown, triesLeft: number): void {
  if (!(error instanceof KilledProgram) || triesLeft === 0) throw error
  console.warn(`${error.message} It is started again.`)
}
