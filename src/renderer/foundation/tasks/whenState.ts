import type { StoreApi } from 'zustand'

/** Completes as soon as the store's state passes the test, which it may do already. */
export function whenState<State>(store: StoreApi<State>, passes: (state: State) => boolean): Promise<void> {
  return new Promise(resolve => {
    const check = (state: State) => {
      if (!passes(state)) return
      unsubscribe()
      resolve()
    }
    const unsubscribe = store.subscribe(check)
    check(store.getState())
  })
}
