/** Calculates again only when an argument is another one than the last time. */
export function rememberLast<Args extends unknown[], Value>(
  calculate: (...args: Args) => Value,
): (...args: Args) => Value {
  let last: { args: Args; value: Value } | undefined
  return (...args) => {
    if (!last?.args.every((arg, index) => Object.is(arg, args[index])))
      last = { args, value: calculate(...args) }
    return last.value
  }
}
