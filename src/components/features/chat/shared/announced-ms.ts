/** By then every screen reader has noticed a text. Whoever reads the page would only find it there twice. */
export const ANNOUNCED_MS = 5_000;
