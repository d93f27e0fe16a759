/*
 * Swaps children for a placeholder whenever the sign-in store says the window is offline.
 */
import type { ReactNode } from 'react'
import { useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'

export function OfflinePlaceholder({
  children,
  placeholder,
}: {
  children: ReactNode
  placeholder: ReactNode
}) {
  return useSigninStore(state => state.isOnline) ? children : placeholder
}
