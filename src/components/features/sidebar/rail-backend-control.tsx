/*
 * Puts a button with the active backend's status dot into the rail, and beside it a popover with
 * the backend selector. Mouse and pen open it by hovering and close it a moment after leaving;
 * touch and keyboard open it by a click. Escape, the timer, the selector's own closing and the
 * choice of a dialog all end in close, which looks after the focus. The selector is mounted
 * already open, so its closing has to be reported back to isOpen.
 */
import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgServer } from "#/icons/server.tsx";
import { openBackendDialog } from "#/stores/backend-dialog-store.ts";
import { BackendSelector } from "./backend-selector.tsx";

/**
 * A pointer that leaves and is back after 100 ms finds the popover still open; after 150 ms away
 * it closes.
 */
const HOVER_CLOSE_DELAY_MS = 150;

/** Shows how the active backend is, and on hover the way to the others. */
export function RailBackendControl() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const isNone = isNoBackend(backend);
  // With no backend there is nothing to ask about, so the list is empty and the dot shows
  // "unavailable" without looking at health.
  const health = useBackendsHealth(isNone ? [] : [backend])[backend.id];
  const [isOpen, setIsOpen] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const popoverRef = useRef<HTMLDivElement>(null);
  const closeTimerRef = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a pending close from running after the control has been unmounted.
  useEffect(() => () => clearTimeout(closeTimerRef.current), []);

  function close() {
    // Must come before the popover is removed, or the focus inside it would be lost with it. Focus
    // that is elsewhere is left alone.
    if (popoverRef.current?.contains(document.activeElement)) buttonRef.current?.focus();
    setIsOpen(false);
  }
  useCloseOnEscape(isOpen, close);

  // Serves both entering and leaving the wrapper. The popover is a child of that wrapper, so
  // moving from the button into it doesn't count as leaving.
  function handlePointer({ type, pointerType }: PointerEvent) {
    // A finger has no way to leave.
    if (pointerType === "touch") return;
    // Needed for both events: entering cancels a pending close, and leaving replaces an old timer,
    // so no more than one runs.
    clearTimeout(closeTimerRef.current);
    if (type === "pointerenter") setIsOpen(true);
    else closeTimerRef.current = setTimeout(close, HOVER_CLOSE_DELAY_MS);
  }

  function handleClick({ detail }: MouseEvent) {
    // Opens and doesn't toggle, because hovering has usually opened the popover before the mouse
    // clicks. The popover isn't mounted until React has rendered this, so the focus for the
    // keyboard waits for a timeout.
    setIsOpen(true);
    // By keyboard: the arrows then lead through the menu.
    if (detail === 0) setTimeout(() => popoverRef.current?.querySelector("input")?.focus());
  }

  return (
    <div className="relative" onPointerEnter={handlePointer} onPointerLeave={handlePointer}>
      <button
        ref={buttonRef}
        type="button"
        data-testid="rail-backend-button"
        aria-label={t(I18nKey.BACKEND$MANAGE)}
        aria-description={backend.name}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        onClick={handleClick}
        className="transition-control-shell text-muted hover:bg-interactive-hover-low hover:text-contrast aria-expanded:bg-surface-raised relative flex size-9 items-center justify-center rounded-lg duration-75 motion-reduce:transition-none"
      >
        <SvgServer className="size-4.5" aria-hidden />
        <BackendStatusDot
          isConnected={isNone ? "unavailable" : health?.isConnected}
          className="absolute end-1 bottom-1"
        />
      </button>
      {isOpen && (
        <div
          ref={popoverRef}
          // A click on the collapsed rail itself would expand it.
          onClick={(event) => event.stopPropagation()}
          className="absolute start-full bottom-0 z-50 w-68 ps-2"
        >
          <BackendSelector
            hideTrigger
            defaultOpen
            openUpward
            onMenuOpenChange={(open) => {
              if (!open) close();
            }}
            onOpenDialog={(name) => {
              // Closes first, so that focus inside the popover is back on the button before the
              // dialog is asked for.
              close();
              openBackendDialog(name);
            }}
          />
        </div>
      )}
    </div>
  );
}
