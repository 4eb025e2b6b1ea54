import { i18n } from "./index.ts";

/** Servers send words of their own, or the key of a text in the user's language. */
export const translateMessage = (message: string): string =>
  i18n.exists(message) ? i18n.t(message) : message;
