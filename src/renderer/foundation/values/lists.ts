export const isNotEmpty = <Item>(list: readonly Item[]): list is readonly [Item, ...Item[]] => list.length > 0

// Plain loops, for searches that go through every word of a project.

export function fastFind<Item>(list: readonly Item[], test: (item: Item) => boolean): Item | undefined {
  for (let i = 0; i < list.length; i++) if (test(list[i])) return list[i]
  return undefined
}

export function fastFilter<Item>(list: readonly Item[], test: (item: Item) => boolean): Item[] {
  const found: Item[] = []
  for (let i = 0; i < list.length; i++) if (test(list[i])) found.push(list[i])
  return found
}
