/*
 * Shows where the agent's browser is and its last screenshot, or an empty state when there is
 * none. Both values come from one hook as strings, in which an empty string means that the loaded
 * events do not tell. The bar above the picture gets the address and merely whether a picture
 * exists.
 */
import { ExternalLink, Globe } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { isWebAddress } from "#/utils/data/is-web-address.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";
import { useAgentBrowser } from "./use-agent-browser.ts";

/**
 * The address stems from the agent's events, so it becomes a link only if it passes isWebAddress
 * and a picture is there. Otherwise a disabled button with the same icon, label and size takes the
 * link's place, and the bar keeps its shape.
 */
function BrowserChromeBar({ url, hasPage }: { url: string; hasPage: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const label = t(I18nKey.BUTTON$OPEN_IN_NEW_TAB);
  const className = cn(formControlMutedIconButtonClassName, "size-8 shrink-0");
  return (
    <div className="border-border-subtle flex shrink-0 items-center gap-2 border-b p-2">
      <span
        title={url || undefined}
        className={cn(
          "bg-base-secondary min-w-0 flex-1 truncate rounded-full px-3 py-1.5 text-xs",
          !url && "text-muted",
        )}
      >
        {url ? <bdi>{url}</bdi> : t(I18nKey.BROWSER$URL_PLACEHOLDER)}
      </span>
      {hasPage && isWebAddress(url) ? (
        <a
          href={url}
          target="_blank"
          rel="noopener noreferrer"
          aria-label={label}
          title={label}
          className={className}
        >
          <ExternalLink className="size-4" aria-hidden />
        </a>
      ) : (
        <button
          type="button"
          disabled
          aria-label={label}
          title={label}
          className={cn(className, "cursor-not-allowed opacity-50")}
        >
          <ExternalLink className="size-4" aria-hidden />
        </button>
      )}
    </div>
  );
}

/** What the agent's browser showed last, and where it went. */
export function BrowserTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The two are found independently. Right after the first navigation there may be an address
  // without a picture: the bar then shows it, with its button disabled, above the empty state.
  const { url, screenshotSrc } = useAgentBrowser();
  return (
    <div className="flex h-full flex-col">
      <BrowserChromeBar url={url} hasPage={screenshotSrc !== ""} />
      <div className="min-h-0 flex-1 [scrollbar-width:none] overflow-y-auto">
        {screenshotSrc ? (
          <img src={screenshotSrc} alt={t(I18nKey.BROWSER$SCREENSHOT_ALT)} className="w-full" />
        ) : (
          <ConversationTabEmptyState icon={<Globe />}>
            {t(I18nKey.BROWSER$NO_PAGE_LOADED)}
          </ConversationTabEmptyState>
        )}
      </div>
    </div>
  );
}
