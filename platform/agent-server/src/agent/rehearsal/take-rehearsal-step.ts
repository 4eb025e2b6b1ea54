import type { ConversationEvent, ExecutionStatus } from "@velquin/agent-server-client";
import type { AnswerPart } from "../../models/model-answer.ts";
import type { AgentSession } from "../agent-session.ts";
import { applyAnswer } from "../apply-answer.ts";
import { recordCall } from "../call-model.ts";
import { AgentFailure } from "../../agent-failure.ts";
import { estimateTokens } from "../estimate-tokens.ts";
import { messageText } from "../message-text.ts";
import { openAnswerStream } from "../open-answer-stream.ts";
import { say } from "../speak.ts";
import { toPrompt } from "../to-prompt.ts";
import { MCP_CONNECTION } from "../tools/mcp-tools.ts";
import type { Tool } from "../tools/tool.ts";
import { playScript } from "./play-script.ts";
import { readInstructions, type Instruction } from "./read-instructions.ts";
import { REHEARSAL_MODEL, rehearsedReply } from "./rehearsed-reply.ts";
import { typeOut } from "./type-out.ts";

/**
 * Gives the answer of a model that does what the newest message says, line by line. Like any model
 * it stops at each call of a tool; the history then tells how far it has come.
 */
export async function takeRehearsalStep(
  session: AgentSession,
  tools: readonly Tool[],
): Promise<ExecutionStatus | null> {
  const { text, callsMade } = newestMessage(session.history());
  const instructions = readInstructions(text);
  const stream = openAnswerStream(session);
  let said = "";
  let toolCall: AnswerPart | undefined;
  try {
    for (const instruction of afterCalls(instructions, callsMade)) {
      if (instruction.do === "fail") throw new AgentFailure("RehearsedFailure", instruction.reason);
      if (instruction.do === "play") {
        if (said) await say(session, "agent", { id: stream.id, text: said });
        return await playScript(session, tools, instruction.script);
      }
      if (instruction.do === "call") {
        toolCall = { type: "call", name: instruction.tool, arguments: instruction.input };
        break;
      }
      const words = said ? `\n${instruction.text}` : instruction.text;
      said += words;
      await typeOut(stream, words, session.signal, { slowly: true });
    }
    if (!said && !toolCall) {
      said = instructions.length > 0 ? "I have followed your instructions." : rehearsedReply(text);
      await typeOut(stream, said, session.signal);
    }
  } catch (error) {
    await stream.breakOff();
    throw error;
  }

  await recordCall(
    session,
    "agent",
    { model: REHEARSAL_MODEL },
    {
      promptTokens: estimateTokens(toPrompt(session.history(), null)),
      completionTokens: Math.ceil(said.length / 4),
    },
  );
  const parts = toolCall ? [toolCall] : [];
  const answer = { text: said, reasoning: "", parts, isCutOff: false };
  const about = { streamId: stream.id, model: null };
  return (await applyAnswer(session, tools, answer, about)) === "refused" ? "idle" : null;
}

/** The newest orders, and how many tools were called since. What others report is no order. */
function newestMessage(history: readonly ConversationEvent[]): { text: string; callsMade: number } {
  const index = history.findLastIndex(
    (event) =>
      event.kind === "MessageEvent" &&
      event.source === "user" &&
      !messageText(event).startsWith("[Update from "),
  );
  return {
    text: messageText(history[index]),
    callsMade: history
      .slice(index + 1)
      .filter(
        (event) =>
          event.kind === "ActionEvent" ||
          (event.kind === "AgentErrorEvent" && event.tool_name !== MCP_CONNECTION),
      ).length,
  };
}

function afterCalls(instructions: readonly Instruction[], callsMade: number): Instruction[] {
  const rest = [...instructions];
  for (let made = 0; made < callsMade; made += 1) {
    const next = rest.findIndex((instruction) => instruction.do === "call");
    rest.splice(0, next === -1 ? rest.length : next + 1);
  }
  return rest;
}
