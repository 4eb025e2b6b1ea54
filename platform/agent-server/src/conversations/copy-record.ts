import type { ConversationRecord } from "./conversation-record.ts";
import { inheritTags } from "./start-request.ts";

/** For a new conversation with the agent of another one, in the same folder. */
export function copyRecord(source: ConversationRecord, id: string): ConversationRecord {
  const { isTask: _, ...record } = source;
  const { stats: __, ...info } = source.info;
  const now = new Date().toISOString();
  return {
    ...record,
    info: {
      ...info,
      id,
      created_at: now,
      updated_at: now,
      tags: inheritTags(info.tags),
      execution_status: "idle",
      parent_conversation_id: null,
    },
  };
}
