import type { KeyboardEventHandler, Ref } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedHoverClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { ConversationTab } from "#/utils/conversations/conversation-local-storage.ts";
import { CONVERSATION_TAB_ICONS, CONVERSATION_TAB_LABEL_KEYS, TAB_PANEL_ID } from "./panel-tabs.ts";

const faceClassName = "flex h-8 w-max items-center rounded-md px-2 text-sm";
const labelClassName = "block max-w-42 truncate ps-2";

/** While the user drags the panel's border, what moves by itself would lag behind. */
const slideClassName =
  "duration-220 ease-in-out motion-reduce:transition-none in-data-resizing:transition-none";

/** Takes the place that the tab will take once nothing moves any more. */
export function TabMeasure({ tab, isActive }: { tab: ConversationTab; isActive: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const Icon = CONVERSATION_TAB_ICONS[tab];
  return (
    <span className={faceClassName}>
      <Icon className="size-4 shrink-0" />
      {isActive && <span className={labelClassName}>{t(CONVERSATION_TAB_LABEL_KEYS[tab])}</span>}
    </span>
  );
}

type ConversationTabButtonProps = {
  ref: Ref<HTMLButtonElement>;
  tab: ConversationTab;
  /** There is room for it on the bar. */
  isOnBar: boolean;
  /** Its screen is what the panel shows. */
  isActive: boolean;
  isSelected: boolean;
  tabIndex: number;
  onClick: () => void;
  onFocus: () => void;
  onKeyDown: KeyboardEventHandler;
};

/** A tab of the bar: an icon, and the label of the active one. */
export function ConversationTabButton({
  tab,
  isOnBar,
  isActive,
  isSelected,
  ...attributes
}: ConversationTabButtonProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const label = t(CONVERSATION_TAB_LABEL_KEYS[tab]);
  const Icon = CONVERSATION_TAB_ICONS[tab];
  return (
    // One without room stays, without width, so that its neighbours glide to their new places.
    <div
      role="presentation"
      className={cn(
        "grid transition-[grid-template-columns,opacity,visibility]",
        slideClassName,
        isOnBar ? "grid-cols-[1fr]" : "invisible grid-cols-[0fr] opacity-0",
      )}
    >
      <div role="presentation" className="min-w-0 overflow-x-clip">
        <StyledTooltip content={label} placement="bottom">
          <button
            {...attributes}
            type="button"
            role="tab"
            data-testid={`conversation-tab-${tab}`}
            aria-label={label}
            aria-selected={isSelected}
            aria-controls={isActive ? TAB_PANEL_ID : undefined}
            className={cn(
              faceClassName,
              "me-1.5 cursor-pointer -outline-offset-2",
              isActive
                ? "bg-contrast/10 text-contrast"
                : ["text-muted", formControlMutedHoverClassName],
            )}
          >
            <Icon className="size-4 shrink-0" aria-hidden />
            <span
              className={cn(
                "grid transition-[grid-template-columns,opacity]",
                slideClassName,
                isActive ? "grid-cols-[1fr]" : "grid-cols-[0fr] opacity-0",
              )}
            >
              <span className="min-w-0 overflow-hidden">
                <span className={labelClassName}>{label}</span>
              </span>
            </span>
          </button>
        </StyledTooltip>
      </div>
    </div>
  );
}
