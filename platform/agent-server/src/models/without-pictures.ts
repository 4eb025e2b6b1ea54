import type { Prompt } from "./model-answer.ts";

const LINE = { type: "text" as const, text: "[A picture, which you can't see]" };

/** For a model that takes words alone: it would refuse the whole conversation for good. */
export function withoutPictures(prompt: Prompt): Prompt {
  return prompt.map((message): Prompt[number] => {
    if (message.role === "user") {
      return {
        ...message,
        content: message.content.map((part) => (part.type === "file" ? LINE : part)),
      };
    }
    if (message.role !== "tool") return message;
    const content = message.content.map((part) => {
      if (part.type !== "tool-result" || part.output.type !== "content") return part;
      const texts = part.output.value.map((it) => (it.type === "text" ? it.text : LINE.text));
      return { ...part, output: { type: "text" as const, value: texts.join("\n") } };
    });
    return { ...message, content };
  });
}

export const hasPictures = (prompt: Prompt): boolean =>
  prompt.some(
    ({ role, content }) =>
      (role === "user" && content.some((part) => part.type === "file")) ||
      (role === "tool" &&
        content.some((part) => part.type === "tool-result" && part.output.type === "content")),
  );
