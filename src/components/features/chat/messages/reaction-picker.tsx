/*
 * A row of emoji buttons that opens next to its button. It is first laid out beside the button and
 * measured there; if it sticks out at either side, it goes above and is shifted until it fits.
 * Choosing and closing are left to the owner through callbacks.
 */
import { type RefObject, useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { REACTION_EMOJI } from "./message-notes.ts";

const MARGIN_PX = 8;

/** The part of the page from which nothing around the element cuts off what sticks out at a side. */
function getVisibleSides(element: Element): { left: number; right: number } {
  // Climbs to the nearest ancestor that clips or scrolls sideways. If there is none, the window's
  // width is the limit.
  let around = element.parentElement;
  while (around && getComputedStyle(around).overflowX === "visible") around = around.parentElement;
  const { left, right } = around?.getBoundingClientRect() ?? { left: 0, right: window.innerWidth };
  // The margin is taken off both sides: an ancestor from 100 to 500 leaves 108 to 492.
  return { left: left + MARGIN_PX, right: right - MARGIN_PX };
}

/** Stands beside its button, or above it where there is no room. */
export function ReactionPicker({
  buttonRef,
  onChoose,
  onClose,
}: {
  buttonRef: RefObject<HTMLElement | null>;
  onChoose: (emoji: string) => void;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const pickerRef = useClickOutsideElement<HTMLDivElement>(onClose, buttonRef);
  useCloseOnEscape(true, onClose, buttonRef);
  /** How far it is moved to the side when it stands above. */
  const [shift, setShift] = useState<number | null>(null);

  // A layout effect, so the picker is measured and moved before the browser paints, and its first
  // place doesn't flash up.
  useLayoutEffect(() => {
    const picker = pickerRef.current;
    const button = buttonRef.current;
    if (!picker || !button) return;
    const box = picker.getBoundingClientRect();
    const sides = getVisibleSides(button);
    if (box.left < sides.left || box.right > sides.right) {
      const start = button.getBoundingClientRect().left;
      // The shift counts from the button's left edge. With sides 8 and 392, a width of 200 and the
      // button at 300, the picker starts at min(300, 192) = 192, a shift of -108. If it is wider
      // than the room, the left side wins. A shift of 0 still means above, as only null means
      // beside.
      setShift(Math.max(sides.left, Math.min(start, sides.right - box.width)) - start);
    }
    // At this moment the picker is still in its first place, perhaps partly cut off, so focusing
    // must not scroll to it.
    picker.querySelector("button")?.focus({ preventScroll: true });
  }, [pickerRef, buttonRef]);

  return (
    <div
      ref={pickerRef}
      role="group"
      aria-label={t(I18nKey.CHAT_INTERFACE$ADD_REACTION)}
      style={shift === null ? undefined : { left: shift }}
      className={cn(
        "border-border bg-surface-raised absolute z-20 flex rounded-full border p-0.5 shadow-md",
        shift === null ? "start-full top-1/2 ms-1 -translate-y-1/2" : "bottom-full mb-1",
      )}
    >
      {[...REACTION_EMOJI].map(([emoji, glyph]) => (
        <button
          key={emoji}
          type="button"
          onClick={() => onChoose(emoji)}
          className="hover:bg-interactive-hover flex size-7 cursor-pointer items-center justify-center rounded-full"
        >
          {glyph}
        </button>
      ))}
    </div>
  );
}
