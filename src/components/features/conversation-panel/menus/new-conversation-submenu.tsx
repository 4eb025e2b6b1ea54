import { Menu } from "@base-ui/react/menu";
import { ChevronRight, FolderPlus, MessageSquarePlus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { MenuItemWithDescription } from "#/components/shared/menu/menu-item-with-description.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/use-breakpoint.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import type { SandboxWorkspaceChoice } from "../types.ts";
import { menuItemClassName, menuPopupClassName } from "#/components/shared/menu/menu-entry.tsx";

const CHOICES = [
  {
    choice: "new",
    icon: FolderPlus,
    title: I18nKey.CONVERSATION$NEW_WORKSPACE_IN_SANDBOX,
    description: I18nKey.CONVERSATION$NEW_WORKSPACE_IN_SANDBOX_DESCRIPTION,
  },
  {
    choice: "same",
    icon: MessageSquarePlus,
    title: I18nKey.CONVERSATION$SAME_WORKSPACE,
    description: I18nKey.CONVERSATION$SAME_WORKSPACE_DESCRIPTION,
  },
] as const;

/** Starts another conversation in the sandbox of this one. */
export function NewConversationSubmenu({
  onChoose,
}: {
  onChoose: (choice: SandboxWorkspaceChoice) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  const isNarrow = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  return (
    <Menu.SubmenuRoot>
      <Menu.SubmenuTrigger
        openOnHover
        className={cn(menuItemClassName, "data-popup-open:bg-interactive-hover justify-between")}
      >
        {t(I18nKey.CONVERSATION$NEW_CONVERSATION)}
        <ChevronRight className="text-muted size-4 rtl:rotate-180" aria-hidden />
      </Menu.SubmenuTrigger>
      <Menu.Portal {...portalProps}>
        <Menu.Positioner
          side={isNarrow ? "bottom" : "inline-end"}
          align="start"
          sideOffset={isNarrow ? 0 : 4}
          collisionPadding={8}
          className="z-50"
        >
          <Menu.Popup className={cn(menuPopupClassName, isNarrow ? "w-(--anchor-width)" : "w-70")}>
            {CHOICES.map(({ choice, icon, title, description }) => (
              <Menu.Item
                key={choice}
                onClick={() => onChoose(choice)}
                className={menuItemClassName}
              >
                <MenuItemWithDescription
                  icon={icon}
                  title={t(title)}
                  description={t(description)}
                />
              </Menu.Item>
            ))}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.SubmenuRoot>
  );
}
