import { type KeyboardEvent, type RefObject, useState } from "react";

/** The word at the caret that opens a menu, as a part of the text that a choice replaces. */
export type CaretWord<Kind extends string> = {
  kind: Kind;
  query: string;
  start: number;
  end: number;
};

/** Finds the word in the text before the caret. */
export type FindCaretWord<Kind extends string> = (
  textBefore: string,
) => Omit<CaretWord<Kind>, "end"> | null;

function readWord<Kind extends string>(
  box: HTMLTextAreaElement | null,
  find: FindCaretWord<Kind>,
): CaretWord<Kind> | null {
  const caret = box?.selectionEnd ?? 0;
  const word = box && find(box.value.slice(0, caret));
  if (!word) return null;
  // What stands behind the caret belongs to the word, too.
  const [rest = ""] = /^\S*/.exec(box.value.slice(caret)) ?? [];
  return { ...word, end: caret + rest.length };
}

/** As if the user had typed it: the composer notices it, and it can be undone. */
function replaceWord(box: HTMLTextAreaElement, { start, end }: CaretWord<string>, text: string) {
  box.focus();
  box.setSelectionRange(start, end);
  document.execCommand("insertText", false, text);
}

export type CaretMenu<Item> = {
  items: readonly Item[];
  selectedIndex: number;
  choose: (item: Item) => void;
  /** After the text has changed. */
  update: () => void;
  close: () => void;
  /** Tells whether the key was meant for the menu. */
  handleKeyDown: (event: KeyboardEvent) => boolean;
};

/** A menu above the text box that follows the word at the caret. */
export function useCaretMenu<Kind extends string, Item>({
  inputRef,
  findWord,
  listItems,
  toText,
  closesOnMove = false,
}: {
  inputRef: RefObject<HTMLTextAreaElement | null>;
  findWord: FindCaretWord<Kind>;
  listItems: (word: CaretWord<Kind>) => readonly Item[];
  /** What a choice writes into the text. */
  toText: (item: Item) => string;
  /** Whether the keys that move the caret close it. */
  closesOnMove?: boolean;
}): CaretMenu<Item> {
  const [word, setWord] = useState<CaretWord<Kind> | null>(null);
  const [selectedIndex, setSelectedIndex] = useState(0);
  const items = word ? listItems(word) : [];

  function update(): void {
    const next = readWord(inputRef.current, findWord);
    if (next?.query !== word?.query || next?.kind !== word?.kind) setSelectedIndex(0);
    setWord(next);
  }
  function choose(item: Item): void {
    if (!inputRef.current || !word) return;
    setWord(null);
    replaceWord(inputRef.current, word, `${toText(item)} `);
  }
  function handleKeyDown({ key, shiftKey }: KeyboardEvent): boolean {
    const selected = items[selectedIndex];
    if (selected === undefined) return false;
    switch (key) {
      case "ArrowDown":
      case "ArrowUp": {
        const step = key === "ArrowDown" ? 1 : -1;
        setSelectedIndex((selectedIndex + step + items.length) % items.length);
        return true;
      }
      case "Enter":
      case "Tab":
        if (shiftKey) return false;
        choose(selected);
        return true;
      case "Escape":
        setWord(null);
        return true;
      case "ArrowLeft":
      case "ArrowRight":
      case "Home":
      case "End":
        if (closesOnMove) setWord(null);
        return false;
      default:
        return false;
    }
  }
  return {
    items,
    selectedIndex: Math.min(selectedIndex, Math.max(0, items.length - 1)),
    choose,
    update,
    close: () => setWord(null),
    handleKeyDown,
  };
}
