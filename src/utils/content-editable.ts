// The composer writes in an element that the browser lets the user edit. A field that isn't there yet
// counts as an empty one.

type Field = HTMLElement | null | undefined;

export const isContentEditableEmpty = (field: Field): boolean => !field?.textContent?.trim();

/** With the line breaks that the user sees. */
export const getContentEditableText = (field: Field): string =>
  // Only a browser that lays out the page knows the first.
  field?.innerText ?? field?.textContent ?? "";

export function clearContentEditable(field: Field): void {
  if (field) field.textContent = "";
}

/** Browsers leave a line break behind, which keeps the placeholder away. */
export function clearEmptyContentEditable(field: Field): void {
  if (isContentEditableEmpty(field)) clearContentEditable(field);
}

export function clearInputValue(input: HTMLInputElement | null | undefined): void {
  if (input) input.value = "";
}

/** Only downwards, which is where writing leads. */
export function scrollCaretIntoView(field: Field): void {
  const selection = document.getSelection();
  if (!field || !selection || field.scrollHeight <= field.clientHeight) return;
  if (!field.contains(selection.focusNode)) return;
  // A caret between two elements has no place of its own, but the text before it has.
  const written = selection.getRangeAt(0).cloneRange();
  written.setStart(field, 0);
  const { bottom } = written.getBoundingClientRect();
  if (bottom > field.getBoundingClientRect().bottom) field.scrollTop = field.scrollHeight;
}

export function placeCaretAtEnd(field: Field): void {
  if (!field) return;
  field.focus();
  const selection = document.getSelection();
  selection?.selectAllChildren(field);
  selection?.collapseToEnd();
  scrollCaretIntoView(field);
}

/** Puts the text where the user writes, apart from the words around it. */
export function insertTextAtCaret(field: Field, text: string): void {
  const selection = document.getSelection();
  if (!field || !selection) return;
  if (field.contains(selection.anchorNode)) field.focus();
  else placeCaretAtEnd(field);

  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const around = document.createRange();
  around.selectNodeContents(field);
  around.setEnd(startContainer, startOffset);
  const before = /\S$/.test(around.toString()) ? " " : "";
  around.selectNodeContents(field);
  around.setStart(endContainer, endOffset);
  const after = /^\S/.test(around.toString()) ? " " : "";
  // The only way that the browser can undo.
  document.execCommand("insertText", false, before + text + after);
}
