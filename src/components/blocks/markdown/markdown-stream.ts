import { findStableBlockBoundary } from "./find-stable-block-boundary.ts";
import { StreamRevealClock } from "./stream-reveal-clock.ts";

export type MarkdownBlockSource = { source: string; start: number };

/** A finished text up to this length is one block: nobody notices the time that it takes. */
const SHORT_TEXT = 8_000;
/** Beyond this length no text is searched for blocks any more. */
const LONGEST_TEXT = 2_000_000;
const SEARCH_WINDOW = 4_000;

/** Adds the boundaries of the blocks that are finished by now. */
function extendOffsets(text: string, offsets: readonly number[]): readonly number[] {
  if (text.length > LONGEST_TEXT) return offsets;
  const extended = [...offsets];
  let window = SEARCH_WINDOW;
  for (;;) {
    const last = extended.at(-1) ?? 0;
    // What is finished in the beginning of a text is finished in the whole of it.
    const boundary = findStableBlockBoundary(text.slice(0, last + window), last);
    if (boundary > last) {
      extended.push(boundary);
      window = SEARCH_WINDOW;
    } else if (last + window < text.length) {
      window *= 2;
    } else {
      return extended;
    }
  }
}

function cutAt(text: string, offsets: readonly number[]): MarkdownBlockSource[] {
  return offsets.map((start, index) => ({ source: text.slice(start, offsets[index + 1]), start }));
}

/**
 * A Markdown text that grows, in blocks that can be shown each on its own: the finished ones stay as
 * they are, only the last one changes. Reading the same text twice is like reading it once.
 */
export class MarkdownStream {
  readonly clock = new StreamRevealClock();
  #text = "";
  #offsets: readonly number[] = [0];

  /** The blocks of the text so far. */
  read(text: string, now = performance.now()): MarkdownBlockSource[] {
    if (text.startsWith(this.#text)) {
      this.clock.advance(text.length, now);
    } else {
      this.clock.reset(text.length);
      this.#offsets = [0];
    }
    this.#offsets = extendOffsets(text, this.#offsets);
    this.#text = text;
    return cutAt(text, this.#offsets);
  }

  /** The blocks of the whole text: those that it had while it grew, if it did so here. */
  readFinished(text: string): MarkdownBlockSource[] {
    const lastOffset = this.#offsets.at(-1) ?? 0;
    const isKnown = text.length > lastOffset && this.#text.startsWith(text.slice(0, lastOffset));
    if (isKnown && lastOffset > 0) {
      return cutAt(text, extendOffsets(text, this.#offsets));
    }
    return cutAt(text, text.length <= SHORT_TEXT ? [0] : extendOffsets(text, [0]));
  }
}
