import { type RefObject, useLayoutEffect, useRef } from "react";
import { giveFocusInRow } from "#/components/shared/modals/pass-focus.ts";

/** The conversation whose row went while its button had the focus. */
let leftWithFocus: string | undefined;

/** A row that moves to another part of the list is drawn anew there. Its button takes the focus along. */
export function useFocusInNewPlace(
  conversationId: string | undefined,
): RefObject<HTMLButtonElement | null> {
  const ref = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    const button = ref.current;
    if (!button || !conversationId) return;
    if (conversationId === leftWithFocus && document.activeElement === document.body) {
      giveFocusInRow(button);
      // Under a mouse, the list stays where it is.
      if (button.matches(":focus-visible")) button.scrollIntoView({ block: "nearest" });
    }
    return () => {
      if (document.activeElement !== button) return;
      leftWithFocus = conversationId;
      // A place that is out of sight is drawn later, if at all.
      setTimeout(() => (leftWithFocus = undefined));
    };
  }, [conversationId]);
  return ref;
}
