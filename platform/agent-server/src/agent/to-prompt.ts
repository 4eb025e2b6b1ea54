import { z } from "zod";
import type {
  ActionEvent,
  AgentErrorEvent,
  ConversationEvent,
  MessageEvent,
  TextPart,
  ThinkingBlock,
  ToolRecord,
} from "@velquin/agent-server-client";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";
import { isTooDeep } from "../../../server-kit/src/json/is-too-deep.ts";
import { toToolName } from "../mcp/name-tools.ts";
import type { Metadata, Prompt } from "../models/model-answer.ts";

type Message<Role> = Extract<Prompt[number], { role: Role }>;
type Answer = Message<"assistant">["content"];
type UserPart = Message<"user">["content"][number];
type Result = Extract<Message<"tool">["content"][number], { type: "tool-result" }>;

/** What a "Condensation" event holds when a model wrote it. */
const Condensation = z.object({
  kind: z.literal("Condensation"),
  summary: z.string(),
  /** The id of the first event that is still told in full. */
  kept_from: z.string(),
});
/** The first request may have a whole log in it, which its summary has, too. */
const MAX_FIRST_REQUEST = 20_000;

/**
 * Tells the history to a model, with the thoughts that it had itself. Endpoints want the result of every
 * call right behind the answer that made it, whereas events stand in the order in which they happened.
 */
export function toPrompt(history: readonly ConversationEvent[], model: string | null): Prompt {
  const prompt: Prompt[] = [];
  const answers = new Map<string, { content: Answer; results: Result[] }>();
  const results = new Map<string, Result>();
  const wantsPicture = new Set<string>();

  /** All events of one answer of the model belong together. */
  const answerOf = (event: MessageEvent | ActionEvent | AgentErrorEvent) => {
    const id = ("llm_response_id" in event && event.llm_response_id) || event.id;
    let answer = answers.get(id);
    if (!answer) {
      answer = { content: [], results: [] };
      answers.set(id, answer);
      const { content } = answer;
      prompt.push([
        { role: "assistant", content },
        { role: "tool", content: answer.results },
      ]);
    }
    return answer;
  };
  const addCall = (event: ActionEvent | AgentErrorEvent, input: string, result: string) => {
    const { content, results: answered } = answerOf(event);
    const { tool_call_id: toolCallId } = event;
    // No endpoint takes back an odd name that a model has made up.
    const toolName = toToolName(event.tool_name) || "unknown";
    const thoughts = event.thinking_blocks ?? [];
    const words = "thought" in event ? joinText(event.thought) : "";
    content.push(...tellThoughts(thoughts, words, model));
    const own = thoughts.find((block) => block.type === "call" && block.model === model);
    content.push({ type: "tool-call", toolCallId, toolName, input, ...metadataOf(own) });
    const told: Result = {
      type: "tool-result",
      toolCallId,
      toolName,
      output: { type: "text", value: result },
    };
    answered.push(told);
    results.set(toolCallId, told);
  };
  const setResult = (callId: string, output: Result["output"]) => {
    const result = results.get(callId);
    if (result) result.output = output;
  };

  for (const event of afterCondensation(history)) {
    switch (event.kind) {
      case "SystemPromptEvent": {
        // A later one only tells the user of more tools.
        if (prompt.length > 0) break;
        const parts = [event.system_prompt.text, event.dynamic_context?.text];
        prompt.push([{ role: "system", content: parts.filter(Boolean).join("\n\n") }]);
        break;
      }
      case "Condensation": {
        const text = `[Summary of the conversation so far]\n${Condensation.parse(event).summary}`;
        prompt.push([{ role: "user", content: [{ type: "text", text }] }]);
        break;
      }
      case "MessageEvent": {
        const { llm_message: message, extended_content } = event;
        const texts = message.content.filter((part) => part.type === "text");
        const text = joinText([...texts, ...extended_content]);
        if (message.role === "user") {
          prompt.push([{ role: "user", content: [...tellText(text), ...tellPictures(message)] }]);
        } else {
          answerOf(event).content.push(...tellThoughts(message.thinking_blocks ?? [], text, model));
        }
        break;
      }
      case "ActionEvent":
        if (event.action.include_screenshot === true) wantsPicture.add(event.tool_call_id);
        addCall(event, writtenInput(event), "There is no result yet.");
        break;
      case "ObservationEvent":
        setResult(
          event.tool_call_id,
          describeObservation(event.observation, wantsPicture.has(event.tool_call_id)),
        );
        break;
      case "UserRejectObservation": {
        const value = `The user refused this: ${event.rejection_reason}`;
        setResult(event.tool_call_id, { type: "text", value });
        break;
      }
      case "ACPToolCallEvent": {
        if (event.status !== "completed" && event.status !== "failed") break;
        const text = `[${event.title}: ${event.status}]`;
        prompt.push([{ role: "assistant", content: [{ type: "text", text }] }]);
        break;
      }
      case "AgentErrorEvent":
        // As words of the user, it would be answered.
        addCall(
          event,
          asObject(event.tool_call?.function.arguments),
          `The call failed: ${event.error}`,
        );
        break;
    }
  }
  return prompt.flat().filter(({ content }) => content.length > 0);
}

/** The whole history, or the system prompt, the first request, the newest summary and what that one has kept. */
function afterCondensation(history: readonly ConversationEvent[]): readonly ConversationEvent[] {
  const condensation = history.findLast(
    (event) => event.kind === "Condensation" && Condensation.safeParse(event).success,
  );
  if (!condensation) return history.filter((event) => event.kind !== "Condensation");
  const { kept_from } = Condensation.parse(condensation);
  const start = history.findIndex((event) => event.id === kept_from);
  const first = history.slice(0, start).find((event) => event.source === "user");
  return [
    ...history.filter((event) => event.kind === "SystemPromptEvent"),
    ...(first?.kind === "MessageEvent" ? [shorten(first)] : []),
    condensation,
    ...history
      .slice(start)
      .filter((event) => event.kind !== "Condensation" && event.kind !== "SystemPromptEvent"),
  ];
}

function shorten(event: MessageEvent): MessageEvent {
  const content = event.llm_message.content.map((part) =>
    part.type === "text" && part.text.length > MAX_FIRST_REQUEST
      ? { ...part, text: `${part.text.slice(0, MAX_FIRST_REQUEST)}\n[… cut here]` }
      : part,
  );
  return { ...event, llm_message: { ...event.llm_message, content } };
}

/** The thoughts of this model, and the words where they stood among them. */
function tellThoughts(
  blocks: readonly ThinkingBlock[],
  words: string,
  model: string | null,
): Answer {
  const own = blocks.filter((block) => block.model && block.model === model);
  const told: Answer = own.flatMap((block): Answer => {
    if (block.type === "thinking") {
      return [{ type: "reasoning", text: block.thinking, ...metadataOf(block) }];
    }
    const isTold = block.type === "text" && words;
    return isTold ? [{ type: "text", text: words, ...metadataOf(block) }] : [];
  });
  const hasPlace = own.some((block) => block.type === "text");
  return hasPlace ? told : [...told, ...tellText(words)];
}

const metadataOf = (block?: ThinkingBlock) =>
  block?.provider_metadata && { providerOptions: block.provider_metadata as Metadata };

/** No endpoint takes an empty text. */
const tellText = (text: string) => (text ? [{ type: "text" as const, text }] : []);

const tellPictures = ({ content }: MessageEvent["llm_message"]): UserPart[] =>
  content.flatMap((part) =>
    part.type === "image" ? part.image_urls.flatMap((url): UserPart[] => tellPicture(url)) : [],
  );

function tellPicture(url: string): UserPart[] {
  const [, mediaType, data] = /^data:(image\/[\w.+-]+);base64,(.+)$/s.exec(url) ?? [];
  if (mediaType && data) return [{ type: "file", mediaType, data }];
  return URL.canParse(url) ? [{ type: "file", mediaType: "image/*", data: new URL(url) }] : [];
}

/** A call as the model wrote it; events of older installations have only what its tool made of that. */
function writtenInput({ tool_call, action: { kind, ...fields } }: ActionEvent): string {
  if (tool_call) return asObject(tool_call.function.arguments);
  return JSON.stringify(kind === "MCPToolAction" ? fields.data : fields);
}

/** Some endpoints refuse every prompt in which a call has anything else. */
function asObject(written = ""): string {
  try {
    // These names the packages would refuse.
    const isSafe = !/"(__proto__|constructor)"\s*:/.test(written);
    const input: unknown = JSON.parse(written || "{}");
    if (isSafe && isRecord(input) && !isTooDeep(input)) return written || "{}";
  } catch {
    // It was cut off, or never JSON.
  }
  return JSON.stringify({ arguments: written });
}

const joinText = (parts: readonly TextPart[]) => parts.map((part) => part.text).join("\n");

const Content = z.array(z.object({ type: z.literal("text"), text: z.string() }));

function describeObservation(observation: ToolRecord, wantsPicture: boolean): Result["output"] {
  const { content, exit_code, screenshot_data } = observation;
  const text = joinText(Content.safeParse(content).data ?? []);
  const hasFailed = typeof exit_code === "number" && exit_code !== 0;
  const value = hasFailed ? `${text}\n[Exit code ${exit_code}]` : text;
  const [picture] =
    wantsPicture && typeof screenshot_data === "string" ? tellPicture(screenshot_data) : [];
  if (picture?.type !== "file" || typeof picture.data !== "string") return { type: "text", value };
  const { mediaType, data } = picture;
  return {
    type: "content",
    value: [
      { type: "text", text: value },
      { type: "image-data", mediaType, data },
    ],
  };
}
