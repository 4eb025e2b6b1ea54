/** In characters as they are drawn; a browser needs up to a second for that many. */
const MAX_WEIGHT = 5_000_000;
const ELEMENT_WEIGHT = 50;

/** Declares or loads what can't be followed here. */
const FOREIGN_PART = /<!ENTITY|<\?xml-stylesheet/i;
const HIDDEN_REFERENCE = /\\|@import|svg\+xml/i;

/**
 * Whether a drawing can be shown without holding up the page. A few lines are enough for one that has
 * no end: its parts show others many times, and those do the same.
 */
export function isLightDrawing(text: string): boolean {
  if (text.length > MAX_WEIGHT || FOREIGN_PART.test(text)) return false;
  const drawing = new DOMParser().parseFromString(text, "image/svg+xml");
  const waiting: Element[] = [drawing.documentElement];
  let weight = 0;
  for (let element = waiting.pop(); element; element = waiting.pop()) {
    const isStyleSheet = element.localName === "style";
    const values = Array.from(element.attributes, ({ value }) => value);
    if (isStyleSheet) values.push(element.textContent);
    weight += values.reduce((sum, { length }) => sum + length, ELEMENT_WEIGHT);
    if (weight > MAX_WEIGHT) return false;
    for (const value of values) {
      if (HIDDEN_REFERENCE.test(value)) return false;
      // As in "#arrow" and "url(#shade)".
      for (const [, name = ""] of value.matchAll(/#([^\s"');]+)/g)) {
        const part = drawing.getElementById(name);
        // Of a style sheet, nobody knows how many elements it is for.
        if (name.includes("%") || (part && isStyleSheet && !part.localName.endsWith("Gradient"))) {
          return false;
        }
        if (part) waiting.push(part);
      }
    }
    for (const child of element.children) waiting.push(child);
  }
  return true;
}
