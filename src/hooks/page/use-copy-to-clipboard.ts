/*
 * Copies a text and holds a flag for the button that is true for two seconds after a success. A
 * failure shows a translated error toast instead.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { copyToClipboard } from "#/utils/browser/copy-to-clipboard.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

const COPIED_MS = 2000;

/** For a button that copies the text, and says for a moment that it has. */
export function useCopyToClipboard(text: string) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isCopied, setIsCopied] = useState(false);
  // Copying again while the flag is set changes no state, so the timer isn't restarted: after
  // copies at 0 and 1500 ms the flag still falls at about 2000.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setIsCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function copy() {
    const hasCopied = await copyToClipboard(text);
    // A failure also clears the flag of an earlier success.
    setIsCopied(hasCopied);
    if (!hasCopied) displayErrorToast(t(I18nKey.CHAT_INTERFACE$CHAT_MESSAGE_COPY_FAILED));
  }
  return { isCopied, copy };
}
