/*
 * Draws the button for the right panel. In a wide window a press flips the panel beside the chat;
 * in a narrow one it marks the panel as shown and then goes to the panel's own page.
 */
import { PanelRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { PANEL_TOGGLE_ID, showRightPanel } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { HeaderToggle } from "./header-toggle.tsx";

/** Shows and hides files, commits and the like: beside the chat, or in a narrow window in its place. */
export function RightPanelToggle({
  isArchived,
  className,
}: {
  isArchived: boolean;
  className?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  const { navigate } = useNavigation();
  const isNarrow = useBreakpoint();
  // Counts as hidden in a narrow window whatever the store says. The store hook stands on the left
  // of `&&` so that it runs in each render.
  const isShown = useConversationStore((store) => store.isRightPanelShown) && !isNarrow;

  // Since `isShown` is false in a narrow window, a press there can only ask for the panel to be
  // shown, never hidden. The id is encoded because it becomes one segment of the path.
  function toggle() {
    showRightPanel(conversationId, !isShown);
    if (isNarrow) void navigate(`/conversations/${encodePathSegment(conversationId)}/panel`);
  }

  // The id is a constant shared with the module that shows the panel, so only one such button
  // should be on the page at a time.
  return (
    <HeaderToggle
      id={PANEL_TOGGLE_ID}
      testId="right-panel-toggle"
      label={t(isShown ? I18nKey.COMMON$HIDE_PANEL : I18nKey.COMMON$SHOW_PANEL)}
      isArchived={isArchived}
      isHighlighted={isShown}
      aria-pressed={isShown}
      onClick={toggle}
      className={className}
    >
      <PanelRight className="size-4 rtl:-scale-x-100" aria-hidden />
    </HeaderToggle>
  );
}
