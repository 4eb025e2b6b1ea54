import type { DragEvent } from "react";

/** Puts a copy of the whole folder under the pointer, where the browser would show only its header. */
export function showFolderAsDragImage({
  currentTarget,
  dataTransfer,
  clientX,
  clientY,
}: DragEvent<HTMLElement>): void {
  const folder = currentTarget.closest("section");
  if (!folder) return;
  const { left, top, width } = folder.getBoundingClientRect();
  const copy = document.createElement("div");
  copy.inert = true;
  copy.append(...[...folder.children].map((child) => child.cloneNode(true)));
  copy.className = "bg-surface-raised fixed -left-[9999px] top-0 rounded-md shadow-lg";
  copy.style.width = `${width}px`;
  document.body.append(copy);
  dataTransfer.setDragImage(copy, clientX - left, clientY - top);
  // The browser takes the picture once this event is over.
  setTimeout(() => copy.remove());
}
