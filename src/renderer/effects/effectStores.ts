import { getNodeShimForCurrentThread, type NodeShim } from '../foundation/system/nodeShim'
import { createStore, type PersistentStore } from '../foundation/system/persistentStore'

const storesByShim = new WeakMap<NodeShim, Map<string, PersistentStore>>()

/** One client for all projects: a second one would miss what the first writes. */
export function getEffectStore(storeName: string): PersistentStore {
  const shim = getNodeShimForCurrentThread()
  const stores = storesByShim.get(shim) ?? new Map<string, PersistentStore>()
  storesByShim.set(shim, stores)
  const store = stores.get(storeName) ?? createStore(storeName)
  stores.set(storeName, store)
  return store
}
