import type { ConversationEvent } from "@velquin/agent-server-client";
import { toPrompt } from "./to-prompt.ts";

/**
 * The conversation as one text, for questions about it. As messages it would bring its tool calls
 * along, which some endpoints take only together with the tools.
 */
export function transcript(history: readonly ConversationEvent[]): string {
  return toPrompt(history, null)
    .flatMap(({ role, content }) => {
      if (typeof content === "string") return [];
      const texts = content.flatMap((part) => {
        if (part.type === "text") return [part.text];
        if (part.type === "file") return ["[image]"];
        if (part.type === "tool-call") return [`${part.toolName}(${String(part.input)})`];
        if (part.type !== "tool-result") return [];
        const { output } = part;
        if (output.type === "text") return [output.value];
        if (output.type !== "content") return [];
        return output.value.map((it) => (it.type === "text" ? it.text : "[image]"));
      });
      return [`<${role}>\n${texts.join("\n")}\n</${role}>`];
    })
    .join("\n");
}
