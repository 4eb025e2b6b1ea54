import type { MetaProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { RowAction, RowActionsMenu } from "#/components/shared/menu/row-actions-menu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

type MetaProfileRowProps = {
  profile: MetaProfileSummary;
  isActive: boolean;
  onEdit: () => void;
  onDelete: () => void;
  /** Absent where each agent has a router of its own. */
  onActivate?: () => void;
  isActivating: boolean;
};

/** A model router in the list of an organisation. */
export function MetaProfileRow({ profile, isActive, ...menu }: MetaProfileRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { name, classifier_model, num_classes } = profile;
  const kind =
    num_classes > 0
      ? `${num_classes} ${t(I18nKey.SETTINGS$META_PROFILE_CLASSES)}`
      : t(I18nKey.SETTINGS$META_PROFILE_DIRECT_PROMPT);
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
      <MetaProfileActionsMenu {...menu} isActive={isActive} />
    </li>
  );
}

function MetaProfileActionsMenu({
  isActive,
  onEdit,
  onDelete,
  onActivate,
  isActivating,
}: Omit<MetaProfileRowProps, "profile">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <RowActionsMenu
      buttonTestId="meta-profile-menu-button"
      label={t(I18nKey.SETTINGS$PROFILE_MENU)}
    >
      <RowAction testId="meta-profile-edit" label={t(I18nKey.BUTTON$EDIT)} onSelect={onEdit} />
      {onActivate && (
        <RowAction
          testId="meta-profile-activate"
          label={t(I18nKey.SETTINGS$META_PROFILE_ACTIVATE)}
          onSelect={onActivate}
          isDisabled={isActive || isActivating}
        />
      )}
      <RowAction
        testId="meta-profile-delete"
        label={t(I18nKey.BUTTON$DELETE)}
        onSelect={onDelete}
      />
    </RowActionsMenu>
  );
}
