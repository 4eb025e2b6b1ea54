/** A part of the prompt that holds foreign text: what ended it in the middle would speak as the system does. */
export function enclose(name: string, text: string): string {
  // A model also takes "</ NAME >" for the end.
  const inner = text.replace(new RegExp(`<(?=\\s*(/\\s*)?${name}\\b)`, "gi"), "&lt;");
  return `<${name}>\n${inner}\n</${name}>`;
}
