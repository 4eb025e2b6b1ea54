/** Whether the text reached the clipboard. */
export async function copyToClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    // Not there outside a secure context, and refused when the window has lost the focus.
    return copyWithSelection(text);
  }
}

/** Copies the way of older browsers: from a selected field that nobody sees. */
function copyWithSelection(text: string): boolean {
  const focused = document.activeElement;
  const selection = document.getSelection();
  const selectedRange = selection?.rangeCount ? selection.getRangeAt(0) : null;

  const field = document.createElement("textarea");
  field.value = text;
  field.readOnly = true;
  field.style.cssText = "position: fixed; top: -9999px; opacity: 0";
  // A modal dialog takes the focus back from whatever lies outside of it.
  (focused?.closest("[role='dialog']") ?? document.body).append(field);
  try {
    field.select();
    return document.execCommand("copy");
  } catch {
    return false;
  } finally {
    field.remove();
    if (selectedRange) {
      selection?.removeAllRanges();
      selection?.addRange(selectedRange);
    }
    if (focused instanceof HTMLElement) focused.focus();
  }
}
