import type { Prompt } from "./model-answer.ts";

const LINE = { type: "text" as const, text: "[A picture, which you can't see]" };

/** Tells a picture from others, without all of its data. */
const nameOf = ({ data }: { data: unknown }) =>
  `picture ${String(data).length} ${String(data).slice(-99)}`;

/**
 * Puts a line in the place of pictures that a model can't take: it would refuse the whole conversation for
 * good. `isRefused` gets their names.
 */
export function withoutPictures(prompt: Prompt, isRefused: (name: string) => boolean): Prompt {
  return prompt.map((message): Prompt[number] => {
    if (message.role === "user") {
      const content = message.content.map((part) =>
        part.type === "file" && isRefused(nameOf(part)) ? LINE : part,
      );
      return { ...message, content };
    }
    if (message.role !== "tool") return message;
    const content = message.content.map((part) => {
      if (part.type !== "tool-result" || part.output.type !== "content") return part;
      const { value } = part.output;
      if (!value.some((it) => it.type === "image-data" && isRefused(nameOf(it)))) return part;
      const texts = value.map((it) => (it.type === "text" ? it.text : LINE.text));
      return { ...part, output: { type: "text" as const, value: texts.join("\n") } };
    });
    return { ...message, content };
  });
}

/** The names of all pictures. */
export function picturesIn(prompt: Prompt): string[] {
  const names: string[] = [];
  withoutPictures(prompt, (name) => {
    names.push(name);
    return false;
  });
  return names;
}
