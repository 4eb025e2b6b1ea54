import { useTranslation } from "react-i18next";

/** For sentences that are put together of several texts. */
export function useFullStop(): "." | "。" {
  const { i18n } = useTranslation();
  return /^(?:ja|zh)\b/.test(i18n.language) ? "。" : ".";
}
