// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { readConversationFile } from "./conversation-files.ts";
import { createConversationDeletionScope, deleteConversation } from "./delete-conversation.ts";
import { openTestConversation, readTurn } from "./open-test-conversation.ts";
import { createLocalPlanningConversation } from "./planning-conversations.ts";
import { batchGetAppConversations, searchConversations } from "./read-conversations.ts";

// A planner is started for a parent, writes the plan, and is then deleted along with the parent.
// The message holds the tool's name and its arguments as JSON, so the plan text read back further
// down shows that the tool was called with them.
test("a planner writes the plan of its parent, and goes with it", async () => {
  const { id, backend, received } = await openTestConversation();
  const plan = { command: "create", path: ".agents_tmp/PLAN.md", file_text: "# Plan" };
  const message = `call: planning_file_editor ${JSON.stringify(plan)}`;
  const planner = await createLocalPlanningConversation(id, message);
  expect(planner).toMatchObject({ parent_conversation_id: id, tags: { plannerparent: id } });
  expect(getStoredConversationMetadata(id)?.local_planning_conversation_id).toBe(planner.id);
  // The plan exists only once the planner's turn is over, so the file is read after this wait.
  await readTurn(planner.id);
  expect(await readConversationFile(id)).toBe("# Plan");
  // An array has to match in length too, so this also shows that the planner isn't listed beside
  // its parent.
  expect((await searchConversations()).items).toMatchObject([{ id }]);

  // The planner's start is the latest one, hence the search from the end.
  const start = received.findLast(({ line }) => line === "POST /api/conversations");
  const { agent } = JSON.parse(start?.body ?? "");
  expect(agent.tools).toMatchObject([{ name: "glob" }, { name: "grep" }, { params: {} }]);
  expect(agent.agent_context.system_message_suffix).toMatch(/^<IMPORTANT_PLANNING_BOUNDARIES>/);

  // The user goes elsewhere while the question still waits for an answer.
  const scope = createConversationDeletionScope();
  // From here on the cloud is active, while the scope was made under the local backend. The
  // deletion has to reach the latter.
  const cloud = { ...backend, id: "cloud", kind: "cloud" as const };
  setRegisteredBackends((backends) => [...backends, cloud]);
  setActiveBackendSelection({ backendId: cloud.id, orgId: null });
  // The server knows the planner, too.
  localStorage.clear();
  await deleteConversation(id, scope);
  // The batch read asks whichever backend is active, so the local one has to be active again
  // before it is asked what is left.
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  expect(await batchGetAppConversations([id, planner.id])).toEqual([null, null]);
});
