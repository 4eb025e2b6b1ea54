type NamedTypes = { string: string; number: number; boolean: boolean };

/** The value if it is of that type: for fields of which an answer may hold anything. */
export function ofType<Name extends keyof NamedTypes>(
  type: Name,
  value: unknown,
): NamedTypes[Name] | undefined {
  return typeof value === type ? (value as NamedTypes[Name]) : undefined;
}
