import { randomUUID } from "node:crypto";
import type { AgentSession } from "./agent-session.ts";
import { say, tellRetry } from "./speak.ts";

type Session = Pick<AgentSession, "send" | "append" | "signal">;

/** In characters. What fails after more than that has no end, and nobody wants to read it. */
const MAX_REST = 100_000;

/** Shows an answer while it is written. The stored event that takes its place has the same id. */
export function openAnswerStream(session: Session, id: string = randomUUID()) {
  let attempt = 1;
  let isOpen = false;
  let isVoid = false;
  let written = { text: "", reasoning: "" };

  function drop(): void {
    if (isOpen) session.send({ type: "item_aborted", item_id: id, attempt });
    isOpen = false;
    written = { text: "", reasoning: "" };
  }
  return {
    id,
    add: (kind: "reasoning" | "text", content: string): void => {
      if (isVoid) {
        drop();
        attempt += 1;
        isVoid = false;
      }
      if (!isOpen) session.send({ type: "item_started", item_id: id, attempt });
      isOpen = true;
      written[kind] += content;
      session.send({ type: "delta", item_id: id, attempt, kind, content });
    },
    /** The answer will begin anew. Until then, what has come of it stays there to be read. */
    restart: (): void => {
      isVoid = true;
      tellRetry(session);
    },
    /** For an answer that has come to its end, and is all that there was to it. */
    async finish(): Promise<void> {
      if (isOpen) await say(session, "agent", { id, ...written });
    },
    /** For an answer that won't come to its end. It stays as far as it was read. */
    async breakOff(): Promise<void> {
      const { text } = written;
      const isWorthKeeping = session.signal.aborted || text.length <= MAX_REST;
      if (text && isWorthKeeping) await say(session, "agent", { id, ...written });
      else drop();
    },
  };
}
