/*
 * Shows the choices without room as a menu whose rows open submenus. `OverflowMenu` holds the open
 * state and passes `close` down, so that a choice made in a submenu can shut the whole menu. The
 * modes come from `useAgentMode`, while the caller renders the models, which keeps the state of
 * their pickers out of here. Menu and submenus share `moveThroughRows` for the keyboard.
 */
import { Popover } from "@base-ui/react/popover";
import { ChevronRight, CodeXml, EllipsisVertical } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useAgentMode } from "#/components/blocks/agent-status/use-agent-mode.ts";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { ContextMenuListItem } from "#/components/shared/menu/context-menu-list-item.tsx";
import { MenuItemWithDescription } from "#/components/shared/menu/menu-item-with-description.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ChecklistIcon } from "#/icons/checklist-icon.tsx";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { pickerPopupClassName } from "../pickers/picker-popover.tsx";
import { moveThroughRows } from "../pickers/move-through-rows.ts";
import { useOpenInConversation } from "../pickers/use-open-in-conversation.ts";

/** A row of the menu that opens further ones beside it, or above it on a phone. */
function Submenu({
  label,
  isDisabled = false,
  children,
}: {
  label: string;
  /**
   * The row stays visible, but doesn't open.
   */
  isDisabled?: boolean;
  children: ReactNode;
}) {
  // Beside the row means `inline-end`, which follows the direction of the text: to the left in a
  // right-to-left language, where the chevron is turned as well.
  const isNarrow = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  // Keeps its own open state, unlike the outer menu. The delay of 100 milliseconds keeps a pointer
  // that only passes over the row from opening it.
  return (
    <Popover.Root>
      <Popover.Trigger
        openOnHover
        delay={100}
        disabled={isDisabled}
        className={cn(contextMenuItemClassName, "data-popup-open:bg-interactive-hover")}
      >
        <span className="flex-1">{label}</span>
        <ChevronRight aria-hidden className="text-muted size-4 rtl:rotate-180" />
      </Popover.Trigger>
      <PopoverSurface
        side={isNarrow ? "top" : "inline-end"}
        align={isNarrow ? "start" : "end"}
        gap={4}
        aria-label={label}
        onKeyDown={moveThroughRows}
        className={cn(pickerPopupClassName, "w-64")}
      >
        {children}
      </PopoverSurface>
    </Popover.Root>
  );
}

/**
 * The row's label is the current mode, so the user can read it without opening the submenu. A mode
 * other than "plan" is labelled as code. Each of the two items makes its change first and then
 * closes the outer menu through `onClose`.
 */
function ModeSubmenu({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `isEnabled` governs the submenu as a whole, so neither mode can be picked while it is false.
  const { mode, isEnabled, setConversationMode, handlePlanClick } = useAgentMode();
  return (
    <Submenu
      label={t(mode === "plan" ? I18nKey.COMMON$PLAN : I18nKey.COMMON$CODE)}
      isDisabled={!isEnabled}
    >
      <ContextMenuListItem
        onClick={() => {
          setConversationMode("code");
          onClose();
        }}
      >
        <MenuItemWithDescription
          icon={CodeXml}
          title={t(I18nKey.COMMON$CODE)}
          description={t(I18nKey.COMMON$CODE_AGENT_DESCRIPTION)}
          isActive={mode === "code"}
        />
      </ContextMenuListItem>
      <ContextMenuListItem
        onClick={(event) => {
          // Planning has a handler of its own that takes the click event, where code is simply set
          // as the mode.
          handlePlanClick(event);
          onClose();
        }}
      >
        <MenuItemWithDescription
          icon={ChecklistIcon}
          title={t(I18nKey.COMMON$PLAN)}
          description={t(I18nKey.COMMON$PLAN_AGENT_DESCRIPTION)}
          isActive={mode === "plan"}
        />
      </ContextMenuListItem>
    </Submenu>
  );
}

/** The choices that have no room in the row below the composer's text. */
export function OverflowMenu({
  hasMode,
  renderModels,
}: {
  /**
   * Also false when the row offers no mode at all, so that no submenu appears for a switch that
   * isn't there.
   */
  hasMode: boolean;
  /** Absent while they have room. */
  renderModels: ((onClose: () => void) => ReactNode) | null;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useOpenInConversation();
  // Called in both states, as a hook has to be; the flag tells it whether the menu is open.
  useEscapeBoundary(isOpen);
  // The outer popover is controlled, so it stays open after a choice until this is called. The
  // models get it through `renderModels`, the modes as `onClose`.
  const close = () => setIsOpen(false);
  // Names the trigger, which has only an icon, and the popup as well.
  const label = t(I18nKey.CHAT_INTERFACE$MORE_INPUT_ACTIONS);
  return (
    <Popover.Root open={isOpen} onOpenChange={setIsOpen}>
      <Popover.Trigger
        aria-label={label}
        className={cn(formControlMutedIconButtonClassName, "size-7 shrink-0")}
      >
        <EllipsisVertical aria-hidden size={18} />
      </Popover.Trigger>
      <PopoverSurface
        side="top"
        align="start"
        aria-label={label}
        onKeyDown={moveThroughRows}
        className={cn(pickerPopupClassName, "w-40")}
      >
        {hasMode && <ModeSubmenu onClose={close} />}
        {renderModels && (
          <Submenu label={t(I18nKey.SETTINGS$AGENT_MODEL)}>{renderModels(close)}</Submenu>
        )}
      </PopoverSurface>
    </Popover.Root>
  );
}
