/*
 * Draws the menu row that switches sharing on and off and, while the conversation is shared,
 * offers to copy or open its link. It holds no state: the switch shows what the record says, and
 * changes go out through the callbacks. Its controls are Base UI menu parts, so the row has to be
 * drawn inside such a menu.
 */
import { Menu } from "@base-ui/react/menu";
import { ExternalLink, Share2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { menuItemClassName } from "#/components/shared/menu/menu-entry.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCopy } from "#/icons/copy.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * Several controls share one line here, so each takes only the width it needs.
 */
const controlClassName = cn(menuItemClassName, "w-auto shrink-0 p-1.5");

type SharingRowProps = {
  record: AppConversation;
  /**
   * When it is empty, the copy and open controls stay away even if the conversation is public.
   */
  shareUrl: string;
  onCopyLink: () => void;
  /**
   * Gets the wanted new state, not the present one.
   */
  onToggle: (isPublic: boolean) => void;
};

/** Whether others may read the conversation, and the link for them. The menu stays open. */
export function SharingRow({ record, shareUrl, onCopyLink, onToggle }: SharingRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The organisation that is active now, not one read from the record, so the label can change
  // with the active organisation.
  const { orgId } = useActiveBackend();
  const author = record.created_by_user_id;
  // Everybody has an organisation of their own, which has their id.
  const isInTeam = Boolean(orgId && author) && orgId !== author;
  // With organisation "o1" and author "u1" the label speaks of sharing with the organisation's
  // users. With "u1" for both, or with either one missing, it speaks of sharing publicly.
  const label = t(
    isInTeam ? I18nKey.CONVERSATION$SHARE_WITH_ORG_USERS : I18nKey.CONVERSATION$SHARE_PUBLICLY,
  );
  const copy = t(I18nKey.BUTTON$COPY_TO_CLIPBOARD);
  const open = t(I18nKey.BUTTON$OPEN_IN_NEW_TAB);
  // A record without the field counts as not shared.
  const isPublic = Boolean(record.public);
  // Each control sets `closeOnClick` to false, which lets the user switch sharing on and then copy
  // the link in the same visit. The checkbox is controlled by the record, so the switch moves only
  // once the record has changed. The visual switch has no label of its own; the name comes from
  // the checkbox item around it.
  return (
    <div className="flex min-h-9 items-center ps-2 text-sm">
      <IconMenuLabel icon={<Share2 className="size-4" />} text={label} className="pe-2" />
      {isPublic && shareUrl && (
        <>
          <StyledTooltip content={copy} placement="top">
            <Menu.Item
              aria-label={copy}
              closeOnClick={false}
              onClick={onCopyLink}
              className={controlClassName}
            >
              <SvgCopy className="size-3.5" aria-hidden />
            </Menu.Item>
          </StyledTooltip>
          <StyledTooltip content={open} placement="top">
            <Menu.LinkItem
              aria-label={open}
              href={shareUrl}
              target="_blank"
              rel="noopener noreferrer"
              closeOnClick={false}
              className={controlClassName}
            >
              <ExternalLink className="size-4" aria-hidden />
            </Menu.LinkItem>
          </StyledTooltip>
        </>
      )}
      <Menu.CheckboxItem
        aria-label={label}
        checked={isPublic}
        onCheckedChange={onToggle}
        closeOnClick={false}
        className={controlClassName}
      >
        <ToggleSwitchVisual enabled={isPublic} size="sm" />
      </Menu.CheckboxItem>
    </div>
  );
}
