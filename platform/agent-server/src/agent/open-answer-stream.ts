import { randomUUID } from "node:crypto";
import type { AgentSession } from "./agent-session.ts";
import { say } from "./speak.ts";

type Session = Pick<AgentSession, "send" | "append" | "signal">;

/** Shows an answer while it is written. The stored event that takes its place has the same id. */
export function openAnswerStream(session: Session, id: string = randomUUID()) {
  let attempt = 1;
  let isOpen = false;
  let written = { text: "", reasoning: "" };

  function drop(): void {
    if (isOpen) session.send({ type: "item_aborted", item_id: id, attempt });
    isOpen = false;
    written = { text: "", reasoning: "" };
  }
  return {
    id,
    add: (kind: "reasoning" | "text", content: string): void => {
      if (!isOpen) session.send({ type: "item_started", item_id: id, attempt });
      isOpen = true;
      written[kind] += content;
      session.send({ type: "delta", item_id: id, attempt, kind, content });
    },
    restart: (): void => {
      drop();
      attempt += 1;
    },
    /** For an answer that has come to its end, and is all that there was to it. */
    async finish(): Promise<void> {
      if (isOpen) await say(session, "agent", { id, ...written });
    },
    /** For an answer that won't come to its end. What the user has stopped stays as it was read. */
    async breakOff(): Promise<void> {
      if (session.signal.aborted && written.text) await say(session, "agent", { id, ...written });
      else drop();
    },
  };
}
