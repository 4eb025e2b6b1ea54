// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getRecordInterval } from "./use-conversation-record.ts";

const ago = (ms: number) => new Date(Date.now() - ms).toISOString();

test.each([
  { what: "nothing known", record: null, interval: 30_000 },
  { what: "titled", record: {}, interval: 30_000 },
  { what: "young and untitled", record: { title: " " }, interval: 3000 },
  { what: "untitled for long", record: { title: null, created_at: ago(61_000) }, interval: 30_000 },
  {
    what: "untitled after a failure",
    record: { title: null, execution_status: "stuck" },
    interval: 30_000,
  },
  { what: "without a server", record: { conversation_url: null }, interval: 3000 },
  { what: "starting", record: { sandbox_status: "STARTING" }, interval: 3000 },
  {
    what: "waiting for a title",
    record: { title_generation: { status: "pending", deadline_at: ago(-5000) } },
    interval: 500,
  },
  {
    what: "waiting in vain",
    record: { title: "", title_generation: { status: "pending", deadline_at: ago(5) } },
    interval: 30_000,
  },
])("a conversation that is $what is read again after $interval ms", ({ record, interval }) => {
  const known = {
    id: "0123456789",
    title: "Mend the build",
    created_at: ago(1000),
    conversation_url: "http://server/api/conversations/0123456789",
    ...record,
  };
  expect(getRecordInterval(record && (known as AppConversation))).toBe(interval);
});
