/** What is wrongly encoded stays as it is: anybody can write an address. */
export function decodeText(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
