/** A new set, with the value if it was missing and without it if not. */
export function toggleSetMember<Value>(set: ReadonlySet<Value>, value: Value): Set<Value> {
  const toggled = new Set(set);
  if (!toggled.delete(value)) toggled.add(value);
  return toggled;
}
