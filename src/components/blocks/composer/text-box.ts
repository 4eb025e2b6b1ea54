/** A box that isn't there yet counts as an empty one. */
export const isBlank = (box: HTMLTextAreaElement | null): boolean => !box?.value.trim();

/** Lets the user write on where the text ends, unless they write elsewhere or answer a dialog. */
export function focusAtEnd(box: HTMLTextAreaElement): void {
  const { activeElement } = document;
  const isElsewhere = activeElement?.closest("input, textarea, [role=dialog]");
  if (activeElement === box || !isElsewhere) box.focus({ preventScroll: true });
  box.setSelectionRange(box.value.length, box.value.length);
  box.scrollTop = box.scrollHeight;
}

export function placeText(box: HTMLTextAreaElement, text: string): void {
  box.value = text;
  focusAtEnd(box);
}

/** So that what the user has written can be brought back. */
export function replaceText(box: HTMLTextAreaElement, text: string): void {
  focusAtEnd(box);
  if (isBlank(box) || document.activeElement !== box) {
    placeText(box, text);
    return;
  }
  box.select();
  document.execCommand("insertText", false, text);
}

/** As if the user had typed it, apart from the words around it. */
export function insertAtCaret(box: HTMLTextAreaElement, text: string): void {
  // Without the focus, the caret may still be where nobody has put it.
  if (document.activeElement !== box) focusAtEnd(box);
  const { value, selectionStart, selectionEnd } = box;
  const before = /\S$/.test(value.slice(0, selectionStart)) ? " " : "";
  const after = /^\S/.test(value.slice(selectionEnd)) ? " " : "";
  document.execCommand("insertText", false, before + text + after);
}

/** Told apart by this name from the other text boxes of the page. */
export const MESSAGE_BOX_NAME = "message";

const findMessageBox = () =>
  document.querySelector<HTMLTextAreaElement>(`textarea[name=${MESSAGE_BOX_NAME}]`);

/** The user has begun to write to the agent, which is an answer of its own. */
export const isMessageBegun = (): boolean => !isBlank(findMessageBox());

export const focusMessageBox = (): void => findMessageBox()?.focus();
