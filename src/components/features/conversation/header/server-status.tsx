/*
 * Draws the server's status dot as a button, with a menu that opens by resting the mouse on it or
 * by a click. The state remembers which of the two it was, because that decides whether leaving
 * closes the menu and where focus goes on Escape.
 */
import { type PointerEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useClickOutsideElement } from "#/hooks/page/use-click-outside-element.ts";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { StatusDot } from "./status-dot.tsx";
import { useServerStatus } from "./use-server-status.ts";

const ServerStatusMenu = createLaterComponent(
  async () => (await import("./server-status-menu.tsx")).ServerStatusMenu,
);

/** A mark that says whether the conversation's server runs. Its menu stops and starts it. */
export function ServerStatus() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { markColor } = useServerStatus();
  // "by-pointer" ends when the mouse leaves, "by-click" does not. Entering keeps a value that is
  // already set, so a menu opened by click is not turned into one that closes on leaving.
  const [opened, setOpened] = useState<"by-click" | "by-pointer" | null>(null);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const close = () => setOpened(null);
  // The area holds both button and menu, so a press on either is not one outside.
  const areaRef = useClickOutsideElement<HTMLDivElement>(close);
  // Focus returns to the button only after a click; a menu that was merely hovered open must not
  // pull focus away from where the user is typing.
  useCloseOnEscape(opened !== null, () => {
    if (opened === "by-click") buttonRef.current?.focus();
    close();
  });

  // A finger that touches the button does not rest on it.
  const whenMouse =
    (act: () => void) =>
    ({ pointerType }: PointerEvent) => {
      if (pointerType === "mouse") act();
    };
  // The pointer handlers sit on the wrapper and not on the button, so moving from the button into
  // the menu, which is a child of the wrapper, does not count as leaving.
  return (
    <div
      ref={areaRef}
      className="relative shrink-0"
      onPointerEnter={whenMouse(() => setOpened((now) => now ?? "by-pointer"))}
      onPointerLeave={whenMouse(() => setOpened((now) => (now === "by-pointer" ? null : now)))}
    >
      <button
        ref={buttonRef}
        type="button"
        data-testid="server-status"
        aria-label={t(I18nKey.COMMON$SERVER_STATUS)}
        aria-expanded={opened !== null}
        onClick={() => setOpened((now) => (now ? null : "by-click"))}
        className="hover:bg-interactive-hover flex size-8 cursor-pointer items-center justify-center rounded-md"
      >
        <StatusDot color={markColor} />
      </button>
      {opened && <ServerStatusMenu onClose={close} />}
    </div>
  );
}
