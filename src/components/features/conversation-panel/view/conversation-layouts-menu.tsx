import { ListFilter } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { AppearancePortal } from "#/components/shared/appearance-portal.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { usePopoverPosition } from "#/hooks/use-popover-position.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AdvancedConversationOptionsModal } from "./advanced-conversation-options-modal.tsx";
import { LayoutsMenu, type LayoutsMenuChoices } from "./layouts-menu.tsx";

type ConversationLayoutsMenuProps = LayoutsMenuChoices & { automationNameFacets: string[] };

/** The button that opens the menu "View", and all that opens from there. */
export function ConversationLayoutsMenu({
  automationNameFacets,
  ...choices
}: ConversationLayoutsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const toggleRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [areTagsShown, setAreTagsShown] = useState(false);
  const [areOptionsOpen, setAreOptionsOpen] = useState(false);
  // The sidebar, which it is wider than, would cut it off.
  const position = usePopoverPosition(toggleRef, { open: isOpen, enabled: true });
  return (
    <>
      <StyledTooltip
        content={t(I18nKey.CONVERSATION_PANEL$LAYOUTS_HEADING)}
        placement="bottom"
        isDisabled={isOpen}
      >
        <button
          ref={toggleRef}
          type="button"
          data-testid="conversation-layouts-toggle"
          aria-label={t(I18nKey.CONVERSATION_PANEL$LAYOUTS_HEADING)}
          aria-haspopup="menu"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className={cn(
            formControlMutedIconButtonClassName,
            "size-7 shrink-0 rounded-md",
            isOpen && "bg-contrast/10 text-contrast",
          )}
        >
          <ListFilter className="size-4" aria-hidden />
        </button>
      </StyledTooltip>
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
