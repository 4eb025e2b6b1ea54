import { type ReactNode, type RefObject, useState } from "react";
import { useTranslation } from "react-i18next";
import { ResizeSeparator } from "#/components/shared/resize-separator.tsx";
import { useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useResizablePanels } from "#/hooks/page/use-resizable-panels.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { cn } from "#/utils/cn.ts";

/** Once shown, the content stays as it is while it is hidden, until another conversation opens. */
function useIsKept(isShown: boolean): boolean {
  const { conversationId } = useConversationId();
  const [keptFor, setKeptFor] = useState<string | null>(null);
  const isKept = isShown || keptFor === conversationId;
  const next = isKept ? conversationId : null;
  if (next !== keptFor) setKeptFor(next);
  return isKept;
}

type SidePanelProps = {
  /** The row in which the chat comes first. */
  containerRef: RefObject<HTMLElement | null>;
  children: ReactNode;
};

/** What the user has opened beside the chat. */
function WideSidePanel({ containerRef, children }: SidePanelProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isShown = useConversationStore((store) => store.isRightPanelShown);
  const isKept = useIsKept(isShown);
  const { leftWidth, rightWidth, minLeftWidth, maxLeftWidth, isDragging, handleMouseDown, resize } =
    useResizablePanels({ containerRef });
  const width = `${rightWidth}%`;
  const transition = !isDragging && "duration-300 ease-in-out motion-reduce:transition-none";
  return (
    <>
      {isShown && (
        <ResizeSeparator
          testId="panel-resize-handle"
          label={t(I18nKey.CONVERSATION$TABS_LABEL)}
          edge={i18n.dir(i18n.language) === "rtl" ? "right" : "left"}
          width={leftWidth}
          minWidth={minLeftWidth}
          maxWidth={maxLeftWidth}
          keyStep={2}
          isDragging={isDragging}
          onMouseDown={handleMouseDown}
          onResize={resize}
        />
      )}
      <div
        style={{ width: isShown ? width : 0 }}
        className={cn("shrink-0", transition && ["transition-[width]", transition])}
      />
      {/* Has its final width from the start, so that nothing in it wraps anew while it slides in. */}
      <div
        data-testid="right-panel"
        data-resizing={isDragging || undefined}
        inert={!isShown}
        style={{ width }}
        className={cn(
          "border-border-subtle absolute inset-y-0 end-0 border-s",
          !isShown && "invisible translate-x-full opacity-0 rtl:-translate-x-full",
          transition && ["transition-[translate,opacity,visibility]", transition],
        )}
      >
        {isKept && children}
      </div>
    </>
  );
}

/** A narrow window shows the panel as a page of its own. */
export function SidePanel(props: SidePanelProps) {
  const isNarrow = useBreakpoint();
  return !isNarrow && <WideSidePanel {...props} />;
}
