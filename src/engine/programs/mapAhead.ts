/**
 * Works on up to `count` items at once, and gives the outcomes in the order of the items. No more are read than that,
 * so hours of sound never lie in memory. After a failure, the caller stops the work that is still running.
 */
export async function* mapAhead<Item, Outcome>(
  items: AsyncIterable<Item> | Iterable<Item>,
  count: number,
  work: (item: Item) => Promise<Outcome>,
): AsyncGenerator<Outcome> {
  const started: Promise<Outcome>[] = []
  for await (const item of items) {
    const outcome = work(item)
    // It may fail before it is its turn to be awaited.
    outcome.catch(() => {})
    if (started.push(outcome) >= count) yield await started.shift()!
  }
  for (const outcome of started) yield await outcome
}
