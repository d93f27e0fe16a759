/*
 * Holds the loading value until `retrieveActors` resolves, then its answer; a new `providers`
 * array, even with equal contents, asks again.
 */
import { useEffect, useState } from 'react'
import {
  type AvatarActorsState,
  loadingActors,
  retrieveActors,
} from '../../../ai/avatars/actors/retrieveActors'

/** Asks once, when the view appears. */
export function useAvatarActors(providers: readonly string[]): AvatarActorsState {
  const [state, setState] = useState(loadingActors)
  useEffect(() => void retrieveActors(providers).then(setState), [providers])
  return state
}
