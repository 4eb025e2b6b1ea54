/*
 * Renders one error as an alert, with a title for known codes, the translated text, and those
 * actions for which the caller passes a handler or a link. Long texts start clamped and can be
 * unfolded. The only state kept here is whether that has been done and whether the text has been
 * copied.
 */
import type { ErrorClassification } from "@velquin/agent-server-client";
import { CircleAlert, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { translateMessage } from "#/i18n/translate-message.ts";
import { cn } from "#/utils/cn.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { bannerActionClassName, ChatBanner } from "./chat-banner.tsx";

/** Longer texts begin with their first lines only. */
const ERROR_BANNER_CLAMP_THRESHOLD = 220;

/**
 * Keyed by the error's code. A code without an entry gets no title, and the text stands alone.
 */
const TITLES: Readonly<Record<string, I18nKey>> = {
  ACPAuthRequired: I18nKey.ERROR$ACP_AUTH_REQUIRED_TITLE,
  ACPSpawnError: I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE,
  ACPInitError: I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE,
  ACPPromptError: I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE,
  UsagePolicyRefusal: I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE,
};

/**
 * With `openInNewTab` the link also gets `noopener noreferrer`, so the opened page has no handle
 * on this one and isn't told where the visit came from.
 */
export type BannerLink = { href: string; label: string; openInNewTab?: boolean };

export function ErrorMessageBanner({
  message,
  code,
  classification,
  onDismiss,
  onRetry,
  onReauth,
  link,
}: {
  /** A text, or the key of one. */
  message: string;
  code?: string | null;
  /**
   * Decides the icon only; the colours, the title and the actions don't depend on it.
   */
  classification?: ErrorClassification | null;
  onDismiss?: () => void;
  /**
   * Without a handler its button isn't rendered. The same holds for `onReauth`, and for the close
   * button with `onDismiss`.
   */
  onRetry?: () => void;
  onReauth?: () => void;
  link?: BannerLink;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const text = translateMessage(message);
  // Belongs to the mounted banner, not to the message, so a caller that swaps messages has to
  // change the key to start folded again.
  const [isExpanded, setIsExpanded] = useState(false);
  // Takes the whole translated text, so a clamped banner still copies all of it.
  const { isCopied, copy } = useCopyToClipboard(text);
  const title = getOwn(TITLES, code);
  // Measured on the translated text, not on the key: 220 characters are shown in full, 221 are
  // clamped to three lines. Line breaks don't count, so a short text of many lines isn't clamped.
  const isLong = text.length > ERROR_BANNER_CLAMP_THRESHOLD;

  // What has a name is the user's to mend; everything else went wrong on our side.
  const isKnown = classification && !["internal", "unknown"].includes(classification.kind);
  // Without a classification, or with the kind "internal" or "unknown", this is the circle; any
  // other kind gets the triangle.
  const Icon = isKnown ? TriangleAlert : CircleAlert;
  // The text keeps its line breaks, which callers use to put a hint under the message, and stands
  // in a `bdi` so that its writing direction doesn't affect what surrounds it.
  return (
    <ChatBanner
      role="alert"
      testId="error-message-banner"
      className="border-danger/40 bg-danger-soft text-danger-soft-foreground"
      icon={<Icon aria-hidden size={16} />}
      onClose={onDismiss}
      actions={
        <>
          {onRetry && (
            <button type="button" onClick={onRetry} className={bannerActionClassName}>
              {t(I18nKey.CHAT_INTERFACE$MESSAGE_RETRY)}
            </button>
          )}
          <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={copy} />
        </>
      }
    >
      {title && <p className="font-medium">{t(title)}</p>}
      <p className={cn("whitespace-pre-wrap", isLong && !isExpanded && "line-clamp-3")}>
        <bdi>{text}</bdi>
      </p>
      <div className="flex flex-wrap gap-3">
        {onReauth && (
          <button type="button" onClick={onReauth} className={bannerActionClassName}>
            {t(I18nKey.ERROR$ACP_UPDATE_CREDENTIALS)}
          </button>
        )}
        {isLong && (
          <button
            type="button"
            aria-expanded={isExpanded}
            onClick={() => setIsExpanded(!isExpanded)}
            className={bannerActionClassName}
          >
            {t(isExpanded ? I18nKey.COMMON$VIEW_LESS : I18nKey.COMMON$VIEW_MORE)}
          </button>
        )}
        {link && (
          <a
            href={link.href}
            className={bannerActionClassName}
            {...(link.openInNewTab && { target: "_blank", rel: "noopener noreferrer" })}
          >
            {link.label}
          </a>
        )}
      </div>
    </ChatBanner>
  );
}
