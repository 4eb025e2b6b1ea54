import { Menu } from "@base-ui/react/menu";
import type { MetaProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgThreeDotsVertical } from "#/icons/three-dots-vertical.tsx";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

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

const ITEM_CLASS = cn(
  contextMenuItemClassName,
  "data-highlighted:bg-interactive-hover outline-none data-disabled:cursor-not-allowed data-disabled:opacity-50",
);

function MetaProfileActionsMenu({
  isActive,
  onEdit,
  onDelete,
  onActivate,
  isActivating,
}: Omit<MetaProfileRowProps, "profile">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  return (
    <Menu.Root modal={false}>
      <Menu.Trigger
        data-testid="meta-profile-menu-button"
        aria-label={t(I18nKey.SETTINGS$PROFILE_MENU)}
        className={cn(formControlMutedIconButtonClassName, "size-8 rounded-md")}
      >
        <SvgThreeDotsVertical className="size-4" aria-hidden />
      </Menu.Trigger>
      <Menu.Portal {...portalProps}>
        <Menu.Positioner sideOffset={8} align="end" className="z-50">
          <Menu.Popup
            className={cn(
              dropdownListClassName,
              "border-border-subtle bg-tertiary min-w-40 rounded-md border p-1 shadow-lg outline-none",
            )}
          >
            <Menu.Item data-testid="meta-profile-edit" onClick={onEdit} className={ITEM_CLASS}>
              {t(I18nKey.BUTTON$EDIT)}
            </Menu.Item>
            {onActivate && (
              <Menu.Item
                data-testid="meta-profile-activate"
                disabled={isActive || isActivating}
                onClick={onActivate}
                className={ITEM_CLASS}
              >
                {t(I18nKey.SETTINGS$META_PROFILE_ACTIVATE)}
              </Menu.Item>
            )}
            <Menu.Item data-testid="meta-profile-delete" onClick={onDelete} className={ITEM_CLASS}>
              {t(I18nKey.BUTTON$DELETE)}
            </Menu.Item>
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
