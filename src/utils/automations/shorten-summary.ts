const SUMMARY_MAX_LENGTH = 48;

const collapse = (text: string) => text.trim().replace(/\s+/g, " ");

/** A full stop within a word, such as in a version, ends no sentence. */
const FIRST_SENTENCE = /^.*?[.!?](?= |$)/;

export function shortenToFirstSentence(text: string): string {
  const whole = collapse(text);
  const sentence = FIRST_SENTENCE.exec(whole)?.[0] ?? whole;
  if (sentence.length <= SUMMARY_MAX_LENGTH) return sentence;
  return `${sentence.slice(0, SUMMARY_MAX_LENGTH - 1).trimEnd()}…`;
}

/** Whether there is more to read than the short form. */
export const isSummaryShortened = (text: string): boolean =>
  collapse(text) !== shortenToFirstSentence(text);
