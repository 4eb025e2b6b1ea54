// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import {
  attachSecretsToConversation,
  interruptConversationById,
  stopConversationRuntime,
} from "#/api/conversation-service/control-conversation.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { resumeConversation } from "./resume-conversation.ts";

test("a cloud's conversation without an address goes and stops with its sandbox", async () => {
  const { backend, setState, getRequests } = await openTestCloud();
  // One conversation has no sandbox at all, the other names one that the cloud answers with a 404.
  await setState({ conversations: { homeless: {}, asleep: { sandbox_id: "gone" } } });
  const getActivity = (id: string) =>
    useSessionActivityStore.getState().entries[sessionActivityKey(backend.id, null, id)];

  await expect(resumeConversation("homeless")).rejects.toThrow(
    "Cannot resume: cloud conversation homeless has no sandbox_id.",
  );
  // The lack of a sandbox is found before any activity is recorded, so no failed resume is left in
  // the store.
  expect(getActivity("homeless")).toBeUndefined();
  await expect(resumeConversation("asleep")).rejects.toThrow("HTTP 404");
  // Here the resume was really tried: its entry stays and ends as failed.
  expect(getActivity("asleep")).toMatchObject([{ kind: "resume", phase: "failed" }]);

  await expect(stopConversationRuntime("homeless")).rejects.toThrow(
    "Cannot stop runtime: cloud conversation homeless has no sandbox_id.",
  );
  await expect(stopConversationRuntime("asleep")).rejects.toThrow("HTTP 404");
  // The pause is addressed to the sandbox by its own id, not to the conversation.
  expect((await getRequests()).map(({ path }) => path)).toContain("/api/v1/sandboxes/gone/pause");
});

test("secrets reach a conversation as references, and an unknown conversation is named", async () => {
  const { id, received } = await openTestConversation();
  // The number is taken beforehand because opening the conversation may already have sent
  // requests; an empty list of secrets must add none.
  const before = received.length;
  await attachSecretsToConversation(id, []);
  expect(received).toHaveLength(before);
  await attachSecretsToConversation(id, [{ name: "TOKEN", description: "To push" }]);
  // What is sent for a secret is the path to look it up under its name. The caller passes no
  // value, only name and description.
  expect(JSON.parse(received.at(-1)?.body ?? "")).toMatchObject({
    secrets: { TOKEN: { kind: "LookupSecret", url: "/api/settings/secrets/TOKEN" } },
  });
  // The error has to carry the id that was asked for.
  await expect(interruptConversationById("unknown")).rejects.toThrow(
    "V1 conversation not found: unknown",
  );
});
