/*
 * Draws the entries for adding and managing backends. Neither opens a dialog itself: they hand its
 * name to `onOpen`, so the host can do something first, such as closing its menu.
 */
import { Plus, Settings } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { ContextMenuListItem } from "#/components/shared/menu/context-menu-list-item.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { useFeaturePolicy } from "#/hooks/page/feature-policy-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { BackendDialogName } from "#/stores/backend-dialog-store.ts";

type BackendMenuActionsProps = { onOpen: (dialog: BackendDialogName) => void };

/** What the user can do about the backends, below their list. */
export function BackendMenuActions({ onOpen }: BackendMenuActionsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isEnabled } = useFeaturePolicy();
  // On a page locked to one cloud host the add entry is missing even if the policy allows it. The
  // other entry stays and still asks for "manage", but its text speaks of reconnecting.
  const isLocked = getLockedCloudHost() !== null;
  return (
    <>
      {!isLocked && isEnabled("backends.add") && (
        <ContextMenuListItem testId="add-backend-menu-item" onClick={() => onOpen("add")}>
          <IconMenuLabel icon={<Plus />} text={t(I18nKey.BACKEND$ADD)} />
        </ContextMenuListItem>
      )}
      <ContextMenuListItem testId="manage-backends-menu-item" onClick={() => onOpen("manage")}>
        <IconMenuLabel
          icon={<Settings />}
          text={t(isLocked ? I18nKey.BACKEND$RECONNECT_CLOUD : I18nKey.BACKEND$MANAGE)}
        />
      </ContextMenuListItem>
    </>
  );
}
