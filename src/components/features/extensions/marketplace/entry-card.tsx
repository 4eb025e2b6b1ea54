/*
 * Draws one entry as a card with its logo, title, origin, description and pills, and a button
 * named after the action. Pressing the button only calls onOpen, which in CatalogueBrowser opens
 * the panel with the full entry. From the action the card reads the label, the busy state and the
 * reason for a block, but it never calls run.
 */
import { useTranslation } from "react-i18next";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { extensionModuleCardSurfaceClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";
import type { EntryAction } from "./entry-actions.ts";
import { EntryLogo } from "./entry-logo.tsx";
import { useEntryOrigin } from "./use-entry-origin.ts";
import { useEntryPills } from "./use-entry-pills.tsx";

type EntryCardProps = {
  entry: CatalogueEntry;
  /**
   * Built by the owner of the list at each drawing of the card, so that its label and busy state
   * fit the entry as it is now.
   */
  action: EntryAction;
  /** The button doesn't act itself: it shows first what the entry is. */
  onOpen: () => void;
};

/**
 * A busy or blocked entry can still be opened: the busy state is only announced, and the reason is
 * only shown as text. The button stands out just for entries known not to be installed. Those that
 * are installed, or whose state is null, get the quieter look.
 */
export function EntryCard({ entry, action, onOpen }: EntryCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { kind, name, title, description, installed } = entry;
  // Tells the test ids of a card apart, as in "catalog-entry-mcp-github". The kind is part of it
  // because a skill and a plugin may share a name.
  const suffix = `${kind}-${name}`;
  // Used as the button's text and, followed by the title, as its accessible name. Otherwise a
  // screen reader would read out a row of buttons that all sound the same.
  const label = t(action.label);
  const pills = useEntryPills(entry, "catalog-entry");
  const origin = useEntryOrigin(entry);
  return (
    <article
      aria-label={title}
      data-testid={`catalog-entry-${suffix}`}
      className={cn(extensionModuleCardSurfaceClassName, "flex h-full min-w-0 gap-3 p-4 text-sm")}
    >
      <EntryLogo entry={entry} />
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <div className="flex items-start gap-2">
          <div className="flex min-w-0 flex-1 flex-col">
            <h2 className="text-contrast flex font-sans font-medium">
              <TruncatedText>{title}</TruncatedText>
            </h2>
            <TruncatedText className="text-muted text-xs">{origin}</TruncatedText>
          </div>
          <BrandButton
            type="button"
            variant={installed === false ? "primary" : "secondary"}
            testId={`catalog-entry-action-${suffix}`}
            ariaLabel={`${label}: ${title}`}
            aria-haspopup="dialog"
            // Not disabled meanwhile: the keyboard comes back to it.
            aria-busy={action.isBusy}
            onClick={onOpen}
          >
            {label}
          </BrandButton>
        </div>
        {description && (
          <p dir="auto" className="text-muted line-clamp-3 wrap-anywhere">
            {description}
          </p>
        )}
        {action.blockedReason && (
          <p
            data-testid={`catalog-entry-blocked-${suffix}`}
            className="text-warning-soft-foreground text-xs"
          >
            {t(action.blockedReason)}
          </p>
        )}
        <SkillCardPillRow pills={pills} testId={`catalog-entry-pills-${suffix}`} />
      </div>
    </article>
  );
}
