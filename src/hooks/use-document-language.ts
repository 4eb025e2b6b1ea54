import { useEffect } from "react";
import { useTranslation } from "react-i18next";

/** Keeps the document's language and writing direction in step with the texts. */
export function useDocumentLanguage(): void {
  const { i18n } = useTranslation();
  const { language } = i18n;
  useEffect(() => {
    if (!language) return;
    document.documentElement.lang = language;
    document.documentElement.dir = i18n.dir(language);
  }, [i18n, language]);
}
