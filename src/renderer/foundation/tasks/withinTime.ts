/** Fails with the message and the code "ETIMEDOUT" when the wait lasts longer. */
export function withinTime<Value>(
  wait: Promise<Value>,
  milliseconds: number,
  message: string,
): Promise<Value> {
  const late = Promise.withResolvers<never>()
  const timer = setTimeout(
    () => late.reject(Object.assign(new Error(message), { code: 'ETIMEDOUT' })),
    milliseconds,
  )
  return Promise.race([wait, late.promise]).finally(() => clearTimeout(timer))
}
