// Views tell by identity what an edit has left alone, so what comes out as before is given up for the old object.

export function keepList<List extends readonly unknown[]>(fresh: List, old: List | undefined): List {
  return old?.length === fresh.length && fresh.every((element, i) => element === old[i]) ? old : fresh
}

/** Compares one level deep. */
export function keepRecord<Fields extends object>(fresh: Fields, old: Fields | undefined): Fields {
  if (!old) return fresh
  for (const key in fresh) if (fresh[key] !== old[key]) return fresh
  for (const key in old) if (!(key in fresh)) return fresh
  return old
}
