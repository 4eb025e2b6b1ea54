/*
 * Shows a submenu with one item for a new workspace and one for the same workspace. It starts
 * nothing by itself: a click hands the choice to the owner through the callback.
 */
import { Menu } from "@base-ui/react/menu";
import { FolderPlus, MessageSquarePlus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { menuItemClassName } from "#/components/shared/menu/menu-entry.tsx";
import { MenuItemWithDescription } from "#/components/shared/menu/menu-item-with-description.tsx";
import { Submenu } from "#/components/shared/menu/submenu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { SandboxWorkspaceChoice } from "../types.ts";

/**
 * The titles and descriptions are translation keys, looked up while rendering, so the list can
 * stand outside the component. "as const" keeps each choice a literal, "new" or "same", where a
 * plain string would be too wide for a union of the two.
 */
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
  return (
    <Submenu label={t(I18nKey.CONVERSATION$NEW_CONVERSATION)} className="w-70">
      {CHOICES.map(({ choice, icon, title, description }) => (
        <Menu.Item key={choice} onClick={() => onChoose(choice)} className={menuItemClassName}>
          <MenuItemWithDescription icon={icon} title={t(title)} description={t(description)} />
        </Menu.Item>
      ))}
    </Submenu>
  );
}
