/**
 * Narrows an unknown value to text that isn't empty; spaces alone pass.
 */
export const isFilledText = (value: unknown): value is string =>
  typeof value === "string" && value !== "";
