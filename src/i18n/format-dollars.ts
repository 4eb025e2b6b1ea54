import { i18n } from "./index.ts";

/** US dollars, as the language of the page writes them. */
export const formatDollars = (
  amount: number,
  decimals: number,
  options?: Pick<Intl.NumberFormatOptions, "useGrouping">,
): string =>
  amount.toLocaleString(i18n.language, {
    style: "currency",
    currency: "USD",
    useGrouping: false,
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
    ...options,
  });
