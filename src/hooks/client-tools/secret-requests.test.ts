// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { useGoalStore } from "#/stores/goal-store.ts";
import { usePendingSecretRequestStore } from "#/stores/pending-secret-request-store.ts";
import { useSecretRequestDraftStore } from "#/stores/secret-request-draft-store.ts";
import { enqueueSecretRequest, submitSecretRequest } from "./secret-requests.ts";

/**
 * Reads the store afresh at each call, since a kept state object wouldn't show later changes.
 */
const getRequests = () => usePendingSecretRequestStore.getState().requests;

/**
 * Goes through the real enqueueing, so each id must be new to its conversation. A repeated one
 * would be dropped and end in the error.
 */
async function ask(conversationId: string, toolCallId: string) {
  await enqueueSecretRequest({ name: "TOKEN", reason: "To push." }, conversationId, toolCallId);
  const request = getRequests().find((pending) => pending.toolCallId === toolCallId);
  if (!request) throw new Error("The request is not pending.");
  return request;
}

test("the agent hears how the user answered its request for a secret", async () => {
  const { id, received } = await openTestConversation();
  // Requests to other paths give an empty array, which flatMap removes, so only texts sent to the
  // agent remain.
  const getReports = () =>
    received.flatMap(({ line, body }) =>
      line.endsWith(`${id}/events`) ? JSON.parse(body).content[0].text : [],
    );

  const saved = await ask(id, "call-1");
  expect(saved).toEqual({
    conversationId: id,
    toolCallId: "call-1",
    name: "TOKEN",
    reason: "To push.",
  });
  await SecretsService.createSecret("MY_TOKEN", "s3cret", "");
  // The draft holds the secret's value, so it must not outlive the answer.
  useSecretRequestDraftStore
    .getState()
    .setDraft("call-1", { name: "MY_TOKEN", description: "", value: "s3cret", showValue: false });
  // The agent asked for TOKEN but the user saved MY_TOKEN. The report has to carry the name under
  // which the secret can be found.
  await submitSecretRequest(saved, { name: "MY_TOKEN" });
  expect(useSecretRequestDraftStore.getState().drafts).toEqual({});
  expect(getReports()).toEqual(['[secret-request] {"status":"saved","name":"MY_TOKEN"}']);

  // A second click, and a call that a reload brings again.
  await submitSecretRequest(saved, { name: "MY_TOKEN" });
  // The request is no longer pending, but its call has been let through once already, so it isn't
  // put to the user again.
  await enqueueSecretRequest({ name: "TOKEN" }, id, "call-1");
  expect(getRequests()).toEqual([]);
  expect(getReports()).toHaveLength(1);

  // Null means that the user declined. The report then falls back to the name the agent asked for.
  await submitSecretRequest(await ask(id, "call-2"), null);
  expect(getReports()[1]).toMatch(/^\[secret-request\] \{"status":"not_saved","name":"TOKEN",/);

  const goal = { status: "running", objective: "", iteration: 1, max_iterations: 2 } as const;
  // While a goal is active the result is withheld, since a message would disturb its loop. The
  // count therefore stays at 2.
  useGoalStore.getState().setStatus(id, { ...goal, active: true });
  await submitSecretRequest(await ask(id, "call-3"), null);
  expect(getReports()).toHaveLength(2);
});

test("a request whose answer was left behind is there again when the user comes back", async () => {
  const { id, received } = await openTestConversation();
  const request = await ask(id, "left");
  const before = received.length;
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // Not awaited yet: the call has noted its environment and dismissed the request, and the switch
  // below happens before it can report.
  const answering = submitSecretRequest(request, null);
  // The other backend differs in its id alone, so a message sent there by mistake would still show
  // up among the received ones.
  const { backend } = getActiveBackend();
  setRegisteredBackends(() => [backend, { ...backend, id: "other" }]);
  setActiveBackendSelection({ backendId: "other", orgId: null });
  await answering;
  // Reads are let pass, as only a write could be an answer to the agent.
  expect(received.slice(before).filter(({ line }) => !line.startsWith("GET "))).toEqual([]);
  expect(getRequests()).toEqual([request]);
  warn.mockRestore();
});

test("a request that another window has taken up appears here, too", async () => {
  const request = { conversationId: "c", toolCallId: "elsewhere", name: "TOKEN", reason: null };
  const key = "velquin-pending-secret-requests";
  // The second entry lacks its ids and must be left out without costing the first.
  const newValue = JSON.stringify({ requests: [request, { name: "broken" }] });
  // Browsers send this event to the other windows and not to the one that wrote, so the test
  // raises it by hand.
  window.dispatchEvent(new StorageEvent("storage", { key, newValue }));
  expect(getRequests()).toEqual([request]);
});
