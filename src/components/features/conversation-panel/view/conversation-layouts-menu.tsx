/*
 * Shows the toggle button of the layouts menu and holds the state of what it opens. A click flips
 * isOpen, and the menu is drawn in a portal once there is a position for it. The menu reports back
 * through callbacks that change the state here, while the choices in it go straight to the
 * preferences store. The options dialog is rendered beside the menu, not within it, so it stays
 * when the menu closes.
 */
import { ListFilter } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { usePopoverPosition } from "#/hooks/page/use-popover-position.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ListHeaderButton } from "../list-header-button.tsx";
import { AdvancedConversationOptionsModal } from "./advanced-conversation-options-modal.tsx";
import { LayoutsMenu, type LayoutsMenuChoices } from "./layouts-menu.tsx";

/**
 * The automation names go to the dialog only; all the other props are passed on to the menu.
 */
type ConversationLayoutsMenuProps = LayoutsMenuChoices & { automationNameFacets: string[] };

/** The button that opens the menu "View", and all that opens from there. */
export function ConversationLayoutsMenu({
  automationNameFacets,
  ...choices
}: ConversationLayoutsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const toggleRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Kept here because the menu unmounts on closing: tags that were unfolded are still unfolded
  // when it opens again.
  const [areTagsShown, setAreTagsShown] = useState(false);
  const [areOptionsOpen, setAreOptionsOpen] = useState(false);
  // The sidebar, which it is wider than, would cut it off.
  const position = usePopoverPosition(toggleRef, { open: isOpen, enabled: true });
  return (
    <>
      <ListHeaderButton
        ref={toggleRef}
        testId="conversation-layouts-toggle"
        label={t(I18nKey.CONVERSATION_PANEL$LAYOUTS_HEADING)}
        icon={ListFilter}
        isMenuOpen={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
      {position && (
        <AppearancePortal>
          <LayoutsMenu
            {...choices}
            toggleRef={toggleRef}
            position={position}
            areTagsShown={areTagsShown}
            onToggleTags={() => setAreTagsShown(!areTagsShown)}
            onOpenOptions={() => setAreOptionsOpen(true)}
            onClose={() => setIsOpen(false)}
          />
        </AppearancePortal>
      )}
      {areOptionsOpen && (
        <AdvancedConversationOptionsModal
          backendKind={choices.backendKind}
          automationNameFacets={automationNameFacets}
          onClose={() => setAreOptionsOpen(false)}
        />
      )}
    </>
  );
}
