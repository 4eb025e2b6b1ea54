import { useEffect } from "react";
import { useTranslation } from "react-i18next";

/** Keeps the document's language and writing direction in step with the texts. Gives the direction. */
export function useDocumentLanguage(): "ltr" | "rtl" {
  const { i18n } = useTranslation();
  const { language } = i18n;
  const direction = i18n.dir(language);
  useEffect(() => {
    if (!language) return;
    document.documentElement.lang = language;
    document.documentElement.dir = direction;
  }, [language, direction]);
  return direction;
}
