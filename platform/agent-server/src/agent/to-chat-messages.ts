/*
 * Turns the event history into the list of system, user, assistant and tool messages that a chat
 * endpoint takes. The history is first cut down to the newest usable summary and what it kept,
 * then walked once, with each step adding a group of messages that is flattened at the end. Two
 * maps are shared during the walk: one finds the group of an answer, so that further calls join
 * it, and the other finds the result of a call, so that a later observation can fill it in. An
 * action must therefore come before its result in the history.
 */
import { z } from "zod";
import type {
  ConversationEvent,
  MessageEvent,
  TextPart,
  ToolRecord,
} from "@velquin/agent-server-client";
import type { ChatMessage, ChatPart } from "./chat-model.ts";

type AssistantMessage = Extract<ChatMessage, { role: "assistant" }>;
type ToolMessage = Extract<ChatMessage, { role: "tool" }>;

/** What a "Condensation" event holds when a model wrote it. */
const Condensation = z.object({
  kind: z.literal("Condensation"),
  summary: z.string(),
  /** The id of the first event that is still told in full. */
  kept_from: z.string(),
});

/**
 * Tells the history to a model. Endpoints want the result of every call right behind the answer that
 * made it, whereas events stand in the order in which they happened.
 */
export function toChatMessages(history: readonly ConversationEvent[]): ChatMessage[] {
  // Groups are held by reference, so one that was pushed early can still grow after others have
  // followed it.
  const messages: ChatMessage[][] = [];
  const answers = new Map<string, { message: AssistantMessage; group: ChatMessage[] }>();
  const results = new Map<string, ToolMessage>();
  const setResult = (callId: string, content: string) => {
    // A result whose call is not told, for instance because the summary has replaced it, is
    // dropped. If several come for one call, the last one stands.
    const result = results.get(callId);
    if (result) result.content = content;
  };

  for (const event of afterCondensation(history)) {
    switch (event.kind) {
      case "SystemPromptEvent": {
        // A later one only tells the user of more tools.
        if (messages.length > 0) break;
        const parts = [event.system_prompt.text, event.dynamic_context?.text];
        messages.push([{ role: "system", content: parts.filter(Boolean).join("\n\n") }]);
        break;
      }
      case "Condensation": {
        // Parsing can't fail here, as afterCondensation lets through only an event that has passed
        // the same schema.
        const content = `[Summary of the conversation so far]\n${Condensation.parse(event).summary}`;
        messages.push([{ role: "user", content }]);
        break;
      }
      case "MessageEvent":
        messages.push([toMessage(event)]);
        break;
      case "ActionEvent": {
        // Two actions with the same response id become one assistant message with two calls,
        // followed by two tool messages. An action without such an id makes a group of its own.
        const answerId = event.llm_response_id ?? event.id;
        let answer = answers.get(answerId);
        if (!answer) {
          const message: AssistantMessage = {
            role: "assistant",
            content: joinText(event.thought) || null,
            tool_calls: [],
          };
          answer = { message, group: [message] };
          answers.set(answerId, answer);
          messages.push(answer.group);
        }
        const { kind, ...fields } = event.action;
        // MCP actions keep the tool's input under `data`; for others, the fields beside `kind` are
        // the input.
        const input = kind === "MCPToolAction" ? fields.data : fields;
        answer.message.tool_calls?.push({
          id: event.tool_call_id,
          type: "function",
          function: { name: event.tool_name, arguments: JSON.stringify(input) },
        });
        // Stands in until an observation or a refusal overwrites it, so a call that never ended
        // still has a result behind it.
        const result: ToolMessage = {
          role: "tool",
          tool_call_id: event.tool_call_id,
          content: "There is no result yet.",
        };
        answer.group.push(result);
        results.set(event.tool_call_id, result);
        break;
      }
      case "ObservationEvent":
        setResult(event.tool_call_id, describeObservation(event.observation));
        break;
      case "UserRejectObservation":
        setResult(event.tool_call_id, `The user refused this: ${event.rejection_reason}`);
        break;
      case "ACPToolCallEvent":
        // Other states are passed over, so that a call is told by its outcome and not by its
        // progress.
        if (event.status !== "completed" && event.status !== "failed") break;
        messages.push([{ role: "assistant", content: `[${event.title}: ${event.status}]` }]);
        break;
      case "AgentErrorEvent": {
        // What it was called with is not kept. As words of the user, they would be answered.
        const { tool_call_id: id, tool_name: name, error } = event;
        const call = { id, type: "function" as const, function: { name, arguments: "{}" } };
        // Call and result are complete at once and enter neither map, so no later event changes
        // them.
        messages.push([
          { role: "assistant", content: null, tool_calls: [call] },
          { role: "tool", tool_call_id: id, content: `The call failed: ${error}` },
        ]);
        break;
      }
    }
  }
  return messages.flat();
}

/** The whole history, or the system prompt, the newest summary and what that one has kept. */
function afterCondensation(history: readonly ConversationEvent[]): readonly ConversationEvent[] {
  // An event that lacks a summary or `kept_from` is passed over in favour of an older one that has
  // both.
  const condensation = history.findLast(
    (event) => event.kind === "Condensation" && Condensation.safeParse(event).success,
  );
  if (!condensation) return history.filter((event) => event.kind !== "Condensation");
  const { kept_from } = Condensation.parse(condensation);
  const kept = history.slice(history.findIndex((event) => event.id === kept_from));
  // The system prompt has to lead, or the walk would skip it. From S, a, b, C with `kept_from` b,
  // then d, this makes S, C, b, d: C lies within the kept part as well and is filtered there, so
  // that it is told once.
  return [
    ...history.filter((event) => event.kind === "SystemPromptEvent"),
    condensation,
    ...kept.filter((event) => event.kind !== "Condensation" && event.kind !== "SystemPromptEvent"),
  ];
}

function toMessage({ llm_message: message, extended_content: more }: MessageEvent): ChatMessage {
  const texts = message.content.filter((part) => part.type === "text");
  // Text from `extended_content` follows the message's own, each on a new line. Images of an
  // assistant message are left out.
  const text = joinText([...texts, ...more]);
  if (message.role === "assistant") return { role: "assistant", content: text };
  const images = message.content.flatMap((part) =>
    part.type === "image"
      ? part.image_urls.map((url): ChatPart => ({ type: "image_url", image_url: { url } }))
      : [],
  );
  return {
    role: "user",
    content: images.length > 0 ? [{ type: "text", text }, ...images] : text,
  };
}

function joinText(parts: readonly TextPart[]): string {
  return parts.map((part) => part.text).join("\n");
}

/**
 * The whole array has to fit: a single part of another type makes the parse fail, and the
 * observation then has no text.
 */
const Content = z.array(z.object({ type: z.literal("text"), text: z.string() }));

function describeObservation({ content, exit_code }: ToolRecord): string {
  const text = joinText(Content.safeParse(content).data ?? []);
  // Output "no" with exit code 2 becomes "no" and "[Exit code 2]" on the next line; 0 or no code
  // adds nothing.
  return typeof exit_code === "number" && exit_code !== 0
    ? `${text}\n[Exit code ${exit_code}]`
    : text;
}
