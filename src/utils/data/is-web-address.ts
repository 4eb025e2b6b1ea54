import { isFilledText } from "./is-filled-text.ts";

/** For addresses that come from elsewhere: one that the page opens must not be a script. */
export const isWebAddress = (value: unknown): value is string =>
  isFilledText(value) && /^https?:\/\//i.test(value.trim());
