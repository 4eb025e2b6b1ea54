/*
 * Builds the row of pills for an entry. Their order is fixed: installed, runs code, requirements,
 * then tags.
 */
import { CircleCheck, SquareTerminal } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { CardPill } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { CatalogueEntry } from "./catalogue-entry.ts";

/** What is to know of an entry at a glance. */
export function useEntryPills(entry: CatalogueEntry, testIdPrefix: string): CardPill[] {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { kind, name, installed, runs_code, requires, tags } = entry;
  const iconPillClassName = cn(extensionModuleCardPillClassName, "gap-1");

  const pills: CardPill[] = [];
  // Neither `false` nor `null` gives a pill, so an unknown state looks the same as not installed.
  if (installed) {
    const content = (
      <span
        data-testid={`${testIdPrefix}-installed-${kind}-${name}`}
        className={cn(iconPillClassName, "text-success-soft-foreground")}
      >
        <CircleCheck className="size-3" aria-hidden />
        {t(I18nKey.MARKETPLACES$STATUS_INSTALLED)}
      </span>
    );
    pills.push({ id: "installed", content });
  }
  if (runs_code) {
    const content = (
      <span
        data-testid={`${testIdPrefix}-runs-code-${kind}-${name}`}
        title={t(I18nKey.MARKETPLACES$RUNS_CODE_HELP)}
        className={cn(iconPillClassName, "text-warning-soft-foreground")}
      >
        <SquareTerminal className="size-3" aria-hidden />
        {t(I18nKey.MARKETPLACES$RUNS_CODE)}
      </span>
    );
    pills.push({ id: "runs-code", content });
  }
  // The prefix keeps a tag called "installed" from getting the same id as the status pill.
  const texts = tags.map((tag) => ({ id: `tag-${tag}`, text: tag }));
  // All requirements share one pill, put before the tags: `requires` of "git" and "node" with the
  // tag "ci" gives the ids "requires-git, node" and "tag-ci". `unshift` changes only the new array
  // from `map`, not the entry's own tags.
  if (requires.length > 0) {
    const items = requires.join(", ");
    texts.unshift({ id: `requires-${items}`, text: t(I18nKey.MARKETPLACES$REQUIRES, { items }) });
  }
  // Tags and requirements are free text, so each is truncated when too long and isolated by `bdi`,
  // which keeps its writing direction from affecting its surroundings.
  for (const { id, text } of texts) {
    const content = (
      <span className={extensionModuleCardPillClassName}>
        <bdi className="truncate">{text}</bdi>
      </span>
    );
    pills.push({ id, content });
  }
  return pills;
}
