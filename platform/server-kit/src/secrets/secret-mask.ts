/**
 * Stands in the place of a secret wherever the history or the model would get to see it. In angle
 * brackets it would vanish from the page, as unknown HTML.
 */
export const HIDDEN_SECRET = "[secret hidden]";

/** Shorter ones are everyday words too often. */
const MIN_LENGTH = 8;
const BLOCK_LENGTH = 3;
const BLOCKS = 1 << 14;
/** Of a secret with several lines, the words from this length on are secrets by themselves. */
const MIN_WORD_LENGTH = 20;

export type SecretMask = {
  hide: (text: string) => string;
  /** The same for a text that comes in pieces: keeps back what may be the beginning of a secret. */
  stream: () => SecretStream;
};

export type SecretStream = { write(piece: string): string; end(): string };

type Span = { start: number; end: number };

/**
 * Finds all secrets in one pass that skips most of the text, so that an output of megabytes costs
 * some milliseconds however many secrets there are (the algorithm of Wu and Manber).
 */
export function openSecretMask(values: Iterable<string>): SecretMask {
  const secrets = [...new Set([...values].flatMap(spellings))]
    .filter((secret) => secret.length >= MIN_LENGTH)
    .sort((one, other) => other.length - one.length);
  const longest = secrets[0]?.length ?? 0;

  /**
   * How far off the end of the next secret is at least, by the newest characters. Ends tell more than
   * beginnings, which many keys have in common.
   */
  const shifts = new Uint8Array(BLOCKS).fill(MIN_LENGTH - BLOCK_LENGTH + 1);
  for (const secret of secrets) {
    for (let shift = MIN_LENGTH - BLOCK_LENGTH; shift >= 0; shift -= 1) {
      const block = blockBefore(secret, secret.length - shift);
      shifts[block] = Math.min(shifts[block] ?? 0, shift);
    }
  }
  const byLastBlock = groupBy(secrets, (secret) => blockBefore(secret, secret.length));
  const byFirstCharacter = groupBy(secrets, (secret) => secret.charCodeAt(0));

  function find(text: string): Span[] {
    const spans: Span[] = [];
    for (let end = MIN_LENGTH; end <= text.length;) {
      const block = blockBefore(text, end);
      const shift = shifts[block] ?? 0;
      if (shift > 0) {
        end += shift;
        continue;
      }
      const secret = byLastBlock.get(block)?.find((candidate) => text.endsWith(candidate, end));
      if (secret) {
        let start = end - secret.length;
        for (let last; (last = spans.at(-1)) && last.end > start; spans.pop()) {
          start = Math.min(start, last.start);
        }
        spans.push({ start, end });
      }
      end += 1;
    }
    return spans;
  }

  /** Where the text ends with something that may go on as a secret. */
  function findBeginning(text: string): number {
    for (let at = Math.max(0, text.length - longest + 1); at < text.length; at += 1) {
      const candidates = byFirstCharacter.get(text.charCodeAt(at));
      const rest = candidates && text.slice(at);
      if (
        rest &&
        candidates.some((secret) => secret.length > rest.length && secret.startsWith(rest))
      )
        return at;
    }
    return text.length;
  }

  return {
    hide: (text) => replace(text, find(text)),
    stream() {
      let held = "";
      return {
        write(piece) {
          const text = held + piece;
          const spans = find(text);
          const beginning = findBeginning(text);
          const across = spans.find(({ start, end }) => start < beginning && beginning < end);
          const cut = across?.end ?? beginning;
          held = text.slice(cut);
          return replace(
            text.slice(0, cut),
            spans.filter(({ end }) => end <= cut),
          );
        },
        end() {
          const rest = held;
          held = "";
          return replace(rest, find(rest));
        },
      };
    },
  };
}

/** The forms in which a secret turns up: as it is, inside of JSON and addresses, and line by line. */
function spellings(value: string): string[] {
  const secret = value.trim();
  const inJson = JSON.stringify(secret).slice(1, -1);
  const words = secret.includes("\n") ? secret.split(/\s+/) : [];
  return [
    secret,
    inJson,
    // Many programs write JSON without any letter beyond ASCII.
    inJson.replace(/[^ -~]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, "0")}`),
    // By way of bytes, since half a character can't be encoded.
    encodeURIComponent(Buffer.from(secret).toString()),
    ...words.filter((word) => word.length >= MIN_WORD_LENGTH),
  ];
}

function groupBy(secrets: string[], keyOf: (secret: string) => number): Map<number, string[]> {
  const groups = new Map<number, string[]>();
  for (const secret of secrets) {
    const key = keyOf(secret);
    groups.set(key, [...(groups.get(key) ?? []), secret]);
  }
  return groups;
}

function blockBefore(text: string, end: number): number {
  const mixed =
    (text.charCodeAt(end - 3) << 10) ^ (text.charCodeAt(end - 2) << 5) ^ text.charCodeAt(end - 1);
  return mixed & (BLOCKS - 1);
}

function replace(text: string, spans: Span[]): string {
  let result = "";
  let next = 0;
  for (const { start, end } of spans) {
    result += text.slice(next, start) + HIDDEN_SECRET;
    next = end;
  }
  return result + text.slice(next);
}
