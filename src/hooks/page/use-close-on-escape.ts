import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from "react";

/** A surface that is open. One that has no `close` only keeps the key from the surfaces below it. */
type Layer = { close?: () => void };

/** Oldest first. A press closes the newest one alone. */
const openLayers: Layer[] = [];

/** Whether the press is still free: whoever acts on it prevents its default, and that ends it. */
export function isUnusedEscape(event: KeyboardEvent): boolean {
  return event.key === "Escape" && !event.defaultPrevented && !event.isComposing;
}

function handleDocumentKeyDown(event: KeyboardEvent) {
  const close = openLayers.at(-1)?.close;
  if (!close || !isUnusedEscape(event)) return;
  event.preventDefault();
  close();
}

/** Returns the function that takes the layer away again. */
function pushLayer(layer: Layer): () => void {
  if (openLayers.length === 0) document.addEventListener("keydown", handleDocumentKeyDown);
  openLayers.push(layer);
  return () => {
    openLayers.splice(openLayers.indexOf(layer), 1);
    if (openLayers.length === 0) document.removeEventListener("keydown", handleDocumentKeyDown);
  };
}

/** Closes a menu, popover or drawer on Escape, unless something newer is open. */
export function useCloseOnEscape(
  isActive: boolean,
  onClose: () => void,
  returnFocusRef?: RefObject<HTMLElement | null>,
): void {
  const close = useEffectEvent(() => {
    onClose();
    returnFocusRef?.current?.focus();
  });
  useEffect(() => {
    if (isActive) return pushLayer({ close: () => close() });
  }, [isActive]);
}

/** For a surface that deals with Escape itself: what was open before it stays open. */
export function useEscapeBoundary(isActive: boolean): void {
  // Before ordinary effects, so that a menu which opens together with its dialog lies above it.
  useLayoutEffect(() => {
    if (isActive) return pushLayer({});
  }, [isActive]);
}
