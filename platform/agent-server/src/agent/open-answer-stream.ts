import { randomUUID } from "node:crypto";
import type { AgentSession } from "./agent-session.ts";

/** Shows an answer while it is written. The stored event that takes its place has the same id. */
export function openAnswerStream(session: Pick<AgentSession, "send">, id: string = randomUUID()) {
  let attempt = 1;
  let isOpen = false;
  const abort = () => {
    if (isOpen) session.send({ type: "item_aborted", item_id: id, attempt });
    isOpen = false;
  };
  return {
    id,
    add: (kind: "reasoning" | "text", content: string): void => {
      if (!isOpen) session.send({ type: "item_started", item_id: id, attempt });
      isOpen = true;
      session.send({ type: "delta", item_id: id, attempt, kind, content });
    },
    abort,
    restart: (): void => {
      abort();
      attempt += 1;
    },
  };
}
