/*
 * Offers the one provider there is as a large button, with a note below that more are to come. It
 * reports the choice through onSelect and leaves it to the caller to show the provider.
 */
import { ChevronRight } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { SvgDigitaloceanLogo } from "#/components/shared/digitalocean-logo.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export type ProviderChoice = {
  /**
   * Runs on a click and gets no argument, as there is a single provider to choose.
   */
  onSelect: () => void;
  /** Gets the keyboard back when the user returns from the provider. */
  buttonRef: RefObject<HTMLButtonElement | null>;
};

/** Who runs agents for others. */
export function ProvidersPanel({ onSelect, buttonRef }: ProviderChoice) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The ref sits on the button itself, so the caller can focus it. The arrow is decoration, hidden
  // from screen readers and mirrored for right-to-left text.
  return (
    <div className="flex flex-col gap-3">
      <button
        ref={buttonRef}
        type="button"
        data-testid="add-backend-provider-digitalocean"
        onClick={onSelect}
        className="border-border hover:bg-interactive-hover-low flex cursor-pointer items-center gap-3 rounded-lg border p-4 text-start text-sm"
      >
        <SvgDigitaloceanLogo />
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="text-contrast font-medium">{t(I18nKey.DO_AGENTS$BADGE)}</span>
          <span className="text-muted">{t(I18nKey.DO_AGENTS$TAB_DESCRIPTION)}</span>
        </span>
        <ChevronRight aria-hidden className="text-muted size-4 shrink-0 rtl:-scale-x-100" />
      </button>
      <p className="text-muted text-center text-xs">{t(I18nKey.BACKEND$PROVIDERS_COMING_SOON)}</p>
    </div>
  );
}
