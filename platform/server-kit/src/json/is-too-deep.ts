/** Far more than anything useful has, and far fewer than any function that follows them can bear. */
const MAX_LEVELS = 100;

/** Whether a JSON value is nested so deeply that it could be neither checked nor stored. */
export const isTooDeep = (value: unknown, levels = MAX_LEVELS): boolean =>
  typeof value === "object" &&
  value !== null &&
  (levels === 0 || Object.values(value).some((inner) => isTooDeep(inner, levels - 1)));
