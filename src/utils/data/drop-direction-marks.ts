/** A foreign name, before it stands inside a sentence: it mustn't turn the words after it around. */
export const dropDirectionMarks = (name: string): string =>
  name.replaceAll(/[\u202a-\u202e\u2066-\u2069]/g, "");
