import { useEffectEvent, useLayoutEffect } from "react";
import { findBegunCommand } from "./slash/slash-command.ts";

/** Whoever has paused for longer has seen that the box took nothing. */
const MAX_PAUSE_MS = 5000;

/** Outlives the box, since a conversation that has started brings its own. */
let typed = { text: "", at: -Infinity };

const getTyped = (now: number) => (now - typed.at < MAX_PAUSE_MS ? typed.text : "");

function typeKey(text: string, key: string): string {
  if (key === "Enter") return findBegunCommand(text) ?? `${text}\n`;
  if (key === "Backspace") return text.slice(0, -1);
  return key.length === 1 ? text + key : text;
}

function keepKey(event: KeyboardEvent): void {
  const isShortcut =
    (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState("AltGraph");
  if (event.target !== document.body || isShortcut) return;
  typed = { text: typeKey(getTyped(event.timeStamp), event.key), at: event.timeStamp };
}

/**
 * Keeps what the user types between two boxes that take it, as while a conversation starts, and hands
 * it to the second. Without its beginning, the rest would be another message: a side question would
 * reach the agent's work.
 */
export function useTypedAhead(isOpen: boolean, onOpen: (text: string) => void): void {
  const open = useEffectEvent(() => {
    const text = getTyped(performance.now());
    typed = { text: "", at: -Infinity };
    if (text.trim()) onOpen(text);
  });
  useLayoutEffect(() => {
    if (!isOpen) return;
    window.removeEventListener("keydown", keepKey);
    open();
    return () => window.addEventListener("keydown", keepKey);
  }, [isOpen]);
}
