import { BackgroundThread } from "#/utils/browser/background-thread.ts";
import type { SyntaxNode } from "./highlight-code.ts";

/** Null for code that is shown without colours. */
export type Highlighting = SyntaxNode[] | null;

// Some grammars need minutes for a text that was made for it, and nothing can interrupt them but the
// end of their thread.
const TIME_LIMIT_MS = 5_000;

// So that code which is scrolled back into view has its colours at once. Tokens take a hundred times
// the room of their text.
const MAX_REMEMBERED = 100;
const MAX_REMEMBERED_LENGTH = 4_000;

export type HighlightRequest = {
  code: string;
  language: string;
  /** Parts of the code, from one letter to another. Given, the answer is a text in JSON for each. */
  blocks?: readonly { start: number; end: number }[];
};

const thread = new BackgroundThread<HighlightRequest, Highlighting | string[]>(
  () => new Worker(new URL("./highlight-worker.ts", import.meta.url), { type: "module" }),
  TIME_LIMIT_MS,
);
const remembered = new Map<string, Highlighting>();

function toKey(code: string, language: string): string {
  return `${language}\n${code}`;
}

export function recallHighlighting(code: string, language: string): Highlighting | undefined {
  return remembered.get(toKey(code, language));
}

function remember(code: string, language: string, highlighting: Highlighting): void {
  if (code.length > MAX_REMEMBERED_LENGTH) return;
  remembered.set(toKey(code, language), highlighting);
  const [oldest] = remembered.keys();
  if (remembered.size > MAX_REMEMBERED && oldest !== undefined) remembered.delete(oldest);
}

/** Undefined when the request was given up before its turn came. */
export async function highlightInBackground(
  code: string,
  language: string,
  signal: AbortSignal,
): Promise<Highlighting | undefined> {
  const known = recallHighlighting(code, language);
  if (known !== undefined) return known;
  try {
    const highlighting = (await thread.ask({ code, language }, signal)) as Highlighting;
    remember(code, language, highlighting);
    return highlighting;
  } catch {
    return signal.aborted ? undefined : null;
  }
}

/**
 * The same for long code, of which only some blocks are drawn. The page could not receive all of its
 * tokens without a stop, so that those of each block come as a text in JSON.
 */
export async function highlightBlocks(
  request: Required<HighlightRequest>,
  signal: AbortSignal,
): Promise<string[] | null> {
  return thread.ask(request, signal).catch(() => null) as Promise<string[] | null>;
}
