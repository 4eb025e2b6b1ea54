import { digestText } from "./digest-text.ts";

/** Always the same one for the same text. */
export const toUuid = (text: string): string =>
  digestText(text).replace(
    /^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/,
    // In the form that is meant for ids made in ways of one's own.
    "$1-$2-8$3-8$4-$5",
  );
