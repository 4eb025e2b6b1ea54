import { i18n } from "./index.ts";

/** As the language of the page writes it, which need not be the browser's. */
export const formatNumber = (value: number): string => value.toLocaleString(i18n.language);

/** Of a hundred. Languages differ in where the sign stands. */
export const formatPercent = (value: number): string =>
  (value / 100).toLocaleString(i18n.language, { style: "percent" });
