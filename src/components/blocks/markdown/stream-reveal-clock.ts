/** How long a word fades in. The animation in markdown.css lasts as long. */
export const REVEAL_WINDOW_MS = 280;

/** Remembers when each stretch of a growing text arrived, for as long as its words fade in. */
export class StreamRevealClock {
  #length = 0;
  #segments: { start: number; arrivedAt: number }[] = [];

  advance(length: number, now: number): void {
    if (length > this.#length) {
      this.#segments.push({ start: this.#length, arrivedAt: now });
      this.#length = length;
    }
    this.#segments = this.#segments.filter(({ arrivedAt }) => now - arrivedAt < REVEAL_WINDOW_MS);
  }

  reset(length: number): void {
    this.#segments = [];
    this.#length = length;
  }

  revealedAt(offset: number): number | undefined {
    return this.#segments.findLast(({ start }) => start <= offset)?.arrivedAt;
  }
}
