/*
 * Lays a copy button over the top right corner of the block it is given. A press copies text,
 * which is a prop apart from the children, so the caller must keep the two in step. A successful
 * copy gives the button its copied look for two seconds, and a failed one shows an error toast.
 */
import { type ReactNode, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { copyToClipboard } from "#/utils/copy-to-clipboard.ts";
import { hoverRevealActionClassName } from "#/utils/hover-reveal-classes.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { cn } from "#/utils/utils.ts";

const COPIED_MS = 2000;

/** A block with a button that copies its text. */
export function CopyableCodeBlock({ text, children }: { text: string; children: ReactNode }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isCopied, setIsCopied] = useState(false);
  // The cleanup cancels the timer if the block goes away first, so no timer outlives it.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setIsCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function copy() {
    const hasCopied = await copyToClipboard(text);
    // A failed copy also takes back the mark that an earlier press has left.
    setIsCopied(hasCopied);
    if (!hasCopied) displayErrorToast(t(I18nKey.CHAT_INTERFACE$CHAT_MESSAGE_COPY_FAILED));
  }

  return (
    <div className="group relative my-3">
      <div className={cn("absolute top-2 right-2 z-10", hoverRevealActionClassName(isCopied))}>
        <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={copy} />
      </div>
      {children}
    </div>
  );
}
