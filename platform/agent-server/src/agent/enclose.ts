/** A part of the prompt that holds foreign text: what ended it in the middle would speak as the system does. */
export function enclose(name: string, text: string): string {
  const inner = text.replace(new RegExp(`<(?=/?${name}>)`, "gi"), "&lt;");
  return `<${name}>\n${inner}\n</${name}>`;
}
