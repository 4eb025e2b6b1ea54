/*
 * Shows one model router as a list item: its name, a short summary, a badge if it is active, and
 * its menu. The callbacks aren't used here but go on to the menu, whose code is loaded separately.
 */
import type { MetaProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { MetaProfileActionsMenuProps } from "./meta-profile-actions-menu.tsx";

/**
 * Until the menu has loaded, an empty box of a fixed size takes its place in the row.
 */
const MetaProfileActionsMenu = createLaterComponent(
  async () => (await import("./meta-profile-actions-menu.tsx")).MetaProfileActionsMenu,
);

/**
 * Takes over the menu's properties, so one added there has to be supplied by the list too and is
 * passed on without a change here.
 */
type MetaProfileRowProps = MetaProfileActionsMenuProps & { profile: MetaProfileSummary };

/** A model router in the list of an organisation. */
export function MetaProfileRow({ profile, isActive, ...menu }: MetaProfileRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { name, classifier_model, num_classes } = profile;
  // A router with 3 classes shows their count, with 3 passed for the plural form. One with 0 is
  // described as working by its prompt alone.
  const kind =
    num_classes > 0
      ? t(I18nKey.SETTINGS$META_PROFILE_CLASS_COUNT, { count: num_classes })
      : t(I18nKey.SETTINGS$META_PROFILE_DIRECT_PROMPT);
  // A missing or empty classifier is filtered out, so the separator never stands at the start.
  // With the classifier "judge" the line reads "judge · " followed by the kind.
  const summary = [classifier_model, kind].filter(Boolean).join(" · ");
  return (
    <li data-testid={`meta-profile-${name}`} className="flex items-center gap-2 px-3 py-2">
      <div className="flex min-w-0 flex-1 flex-col">
        <span className="text-contrast truncate text-sm" title={name}>
          {name}
        </span>
        <span className="text-muted truncate text-xs" title={summary}>
          {summary}
        </span>
      </div>
      {isActive && (
        <span className="border-contrast/40 text-contrast shrink-0 rounded-full border px-2 py-0.5 text-xs">
          {t(I18nKey.SETTINGS$META_PROFILE_ACTIVE)}
        </span>
      )}
      <MetaProfileActionsMenu
        {...menu}
        isActive={isActive}
        fallback={<span className="size-8" aria-hidden />}
      />
    </li>
  );
}
