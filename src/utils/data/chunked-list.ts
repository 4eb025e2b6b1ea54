const CHUNK_LENGTH = 256;

/**
 * A list that never changes: a change makes a new list, which shares most of its chunks with the old
 * one. So the hundred thousandth item costs no more than the hundredth.
 *
 * Each list reads no further than its own length. That lets the newest of those that share a chunk
 * write behind its end; an older one copies the chunk first.
 */
export class ChunkedList<Item> implements Iterable<Item> {
  readonly length: number;
  readonly #chunks: Item[][];
  #array: readonly Item[] | undefined;

  private constructor(chunks: Item[][], length: number) {
    this.#chunks = chunks;
    this.length = length;
  }

  static from<Item>(items: Iterable<Item> = []): ChunkedList<Item> {
    const array = [...items];
    const chunks: Item[][] = [];
    for (let start = 0; start < array.length; start += CHUNK_LENGTH) {
      chunks.push(array.slice(start, start + CHUNK_LENGTH));
    }
    return new ChunkedList(chunks, array.length);
  }

  /** Counts from the end when the index is negative. */
  at(index: number): Item | undefined {
    const place = index < 0 ? this.length + index : index;
    if (place < 0 || place >= this.length) return undefined;
    return this.#chunks[Math.floor(place / CHUNK_LENGTH)]?.[place % CHUNK_LENGTH];
  }

  [Symbol.iterator](): ArrayIterator<Item> {
    return this.toArray().values();
  }

  findLastIndex(isMatch: (item: Item) => boolean): number {
    for (let index = this.length - 1; index >= 0; index--) {
      if (isMatch(this.at(index) as Item)) return index;
    }
    return -1;
  }

  findLast(isMatch: (item: Item) => boolean): Item | undefined {
    const index = this.findLastIndex(isMatch);
    return index < 0 ? undefined : this.at(index);
  }

  append(item: Item): ChunkedList<Item> {
    const place = Math.floor(this.length / CHUNK_LENGTH);
    const offset = this.length % CHUNK_LENGTH;
    const chunk = this.#chunks[place] ?? [];
    if (chunk.length === offset) {
      chunk.push(item);
      this.#chunks[place] = chunk;
      return new ChunkedList(this.#chunks, this.length + 1);
    }
    const chunks = [...this.#chunks.slice(0, place), [...chunk.slice(0, offset), item]];
    return new ChunkedList(chunks, this.length + 1);
  }

  with(index: number, item: Item): ChunkedList<Item> {
    const place = Math.floor(index / CHUNK_LENGTH);
    const chunk = (this.#chunks[place] ?? []).with(index % CHUNK_LENGTH, item);
    return new ChunkedList(this.#chunks.with(place, chunk), this.length);
  }

  /** The items before `start`, followed by these. Costs what the replaced end costs. */
  replaceFrom(start: number, items: readonly Item[]): ChunkedList<Item> {
    const place = Math.floor(start / CHUNK_LENGTH);
    const kept = (this.#chunks[place] ?? []).slice(0, start % CHUNK_LENGTH);
    const end = ChunkedList.from([...kept, ...items]);
    return new ChunkedList([...this.#chunks.slice(0, place), ...end.#chunks], start + items.length);
  }

  /** The items from `start` on. */
  slice(start: number): Item[] {
    const place = Math.floor(start / CHUNK_LENGTH);
    const chunksStart = place * CHUNK_LENGTH;
    const items = ([] as Item[]).concat(...this.#chunks.slice(place));
    return items.slice(start - chunksStart, this.length - chunksStart);
  }

  /** Made once for each list. */
  toArray(): readonly Item[] {
    this.#array ??= this.slice(0);
    return this.#array;
  }
}
