import type { ConversationEvent } from "@velquin/agent-server-client";
import { isRunning } from "../../../server-kit/src/programs/run-command.ts";
import type { AgentSession } from "./agent-session.ts";
import { messageText } from "./message-text.ts";
import { isReminder, remind } from "./speak.ts";

const MAX_COMMAND_LENGTH = 200;
const SERVER_START = Date.now() - process.uptime() * 1000;

/**
 * Names the commands whose programs in the background have ended with a stop or with an earlier
 * server: the agent would look for a fault in them.
 */
export async function tellEndedPrograms(
  session: Pick<AgentSession, "history" | "append">,
): Promise<void> {
  const history = session.history();
  const lastStop = history.findLastIndex(isStop);
  const ended = history.flatMap((event, index) => {
    if (event.kind !== "ObservationEvent") return [];
    const { running_group: group, command } = event.observation;
    if (typeof group !== "number") return [];
    // The number may have gone to another program since.
    const isOfOtherServer = Date.parse(event.timestamp) < SERVER_START;
    if (!isOfOtherServer && (index > lastStop || isRunning(group))) return [];
    const line = `- ${String(command).slice(0, MAX_COMMAND_LENGTH)}`;
    const isTold = history
      .slice(index)
      .some((later) => isReminder(later) && messageText(later).includes(line));
    return isTold ? [] : [line];
  });
  if (ended.length === 0) return;
  await remind(
    session,
    `You were stopped, or the server has started anew. What these commands had left running in the background has ended with that. Start again what you still need.\n${[...new Set(ended)].join("\n")}`,
  );
}

const isStop = (event: ConversationEvent) =>
  event.kind === "ConversationStateUpdateEvent" &&
  event.key === "execution_status" &&
  event.value === "paused";
