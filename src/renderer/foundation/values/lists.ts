export const isNotEmpty = <Item>(list: readonly Item[]): list is readonly [Item, ...Item[]] => list.length > 0
