// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { batchGetAppConversations } from "#/api/conversation-service/read-conversations.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { EventService } from "#/api/event-service.ts";
import { type Loss, openTestRelay } from "#/api/open-test-relay.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { beginProject } from "./begin-project.ts";

/** A conversation on a server where something happens to the next request that fits. */
async function openSource() {
  const { backend, id } = await openTestConversation();
  // At most one trap is set at a time; setting another replaces it.
  let awaited: { line: RegExp; act: () => Loss | undefined } | undefined;
  const relay = await openTestRelay(backend, ({ line }) => {
    if (!awaited?.line.test(line)) return;
    const { act } = awaited;
    // Cleared before it acts, so only the first matching request is hit and the next try gets
    // through.
    awaited = undefined;
    return act();
  });
  // Both entries lead to the same relay and differ only in id, so a test can switch backends
  // without a second server.
  setRegisteredBackends(() => [relay.backend, { ...relay.backend, id: "other" }]);
  setActiveBackendSelection({ backendId: relay.backend.id, orgId: null });
  const [source] = await batchGetAppConversations([id]);
  return {
    source: source as AppConversation,
    lose: (line: RegExp, loss: Loss) => void (awaited = { line, act: () => loss }),
    during: (line: RegExp, act: () => void) =>
      void (awaited = {
        line,
        // Returns no loss, so the request itself goes on after the side effect.
        act() {
          act();
          return undefined;
        },
      }),
  };
}

const countMessages = async (conversationId: string) => {
  const { items } = await EventService.searchEvents(conversationId, null, null);
  return items.filter(({ kind, source }) => kind === "MessageEvent" && source === "user").length;
};

// A lost request never takes effect, a lost answer hides that it did. To the caller both are
// "fetch failed", so the next try has to find out which it was. The last column is the step that
// getMissingStep names after the failure.
test.each([
  { line: /^POST .*\/projects$/, loss: "request", missing: "project" },
  { line: /^POST .*\/projects$/, loss: "answer", missing: "project" },
  { line: /^POST .*\/events$/, loss: "request", missing: "message" },
  { line: /^POST .*\/events$/, loss: "answer", missing: "message" },
  { line: /^PATCH .*\/conversations\//, loss: "request", missing: "tag" },
] as const)(
  "after a lost $loss ($missing), the next try only adds what is missing",
  async (example) => {
    const { source, lose } = await openSource();
    // Both tries use this one start, so the second knows the progress of the first.
    const start = beginProject(getActiveBackend());
    const plan = { name: "Release", folder: null, source };
    lose(example.line, example.loss);
    await expect(start.run(plan)).rejects.toThrow("fetch failed");
    expect(start.getMissingStep()).toBe(example.missing);

    // The new name shows that a project already made is renamed. After a lost answer it is found
    // as "Release" by the attempt's name and then updated; after a lost request it is created as
    // "Release 2" at once.
    const project = await start.run({ ...plan, name: "Release 2" });
    expect(await ProjectsService.listProjects()).toEqual([project]);
    expect(project.name).toBe("Release 2");
    // After a lost answer the message is only "tried", so the coordinator's messages are searched
    // for the source's id before anything is sent again.
    expect(await countMessages(project.coordinator_conversation_id ?? "")).toBe(1);
    const [tagged] = await batchGetAppConversations([source.id]);
    expect(tagged?.tags).toMatchObject({ ...source.tags, turnedintoproject: project.id });
  },
);

test("a conversation becomes one project, from two windows and after a reload in the middle", async () => {
  const { source, lose } = await openSource();
  const plan = { name: "Release", folder: null, source };
  // A new start each time has no progress in memory, as after a reload; only the attempt in
  // localStorage is left.
  const begin = () => beginProject(getActiveBackend()).run(plan);
  lose(/^POST .*\/events$/, "request");
  await expect(begin()).rejects.toThrow("fetch failed");

  // The two take turns by the source's id. One picks up the stored attempt, sends the message and
  // clears the attempt; the other then recognises the project by its coordinator's first message.
  const [project, same] = await Promise.all([begin(), begin()]);
  expect(same).toEqual(project);
  expect(await ProjectsService.listProjects()).toEqual([project]);
  expect(await countMessages(project.coordinator_conversation_id ?? "")).toBe(1);
  // Same name, but its coordinator has heard of no source, so it must not be taken for one begun
  // earlier.
  const unused = await ProjectsService.createProject({
    name: "Release",
    coordinator: {
      working_dir: "release",
      title: "Release",
      confirmation_policy: { kind: "NeverConfirm" },
      max_iterations: 20,
    },
  });
  // Another id means another storage key and another text to look for, so neither existing project
  // fits and a third is made.
  const other = { ...source, id: (await openTestConversation()).id };
  const { id } = await beginProject(getActiveBackend()).run({ ...plan, source: other });
  expect([project.id, unused.id]).not.toContain(id);
});

test("message and tag go where the project is, and two presses make one", async () => {
  const { source, during } = await openSource();
  const start = beginProject(getActiveBackend());
  const { backend } = getActiveBackend();
  // The user leaves while the project is being created. Message and tag still go to the server
  // that the start took its address from.
  during(/^POST .*\/projects$/, () =>
    setActiveBackendSelection({ backendId: "other", orgId: null }),
  );
  const plan = { name: "Release", folder: null, source };
  const presses = [start.run(plan), start.run(plan)];
  // Both presses share one promise, which rejects at the very end because another backend is
  // active by then.
  for (const { status } of await Promise.allSettled(presses)) expect(status).toBe("rejected");
  // Null despite the rejection: the steps were done before the environment was checked.
  expect(start.getMissingStep()).toBe(null);

  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const [project, ...others] = await ProjectsService.listProjects();
  expect(others).toEqual([]);
  expect(await countMessages(project?.coordinator_conversation_id ?? "")).toBe(1);
  const [tagged] = await batchGetAppConversations([source.id]);
  expect(tagged?.tags).toMatchObject({ turnedintoproject: project?.id });
});

test("a start belongs to its backend, and a deleted project is made anew", async () => {
  const { source, lose } = await openSource();
  const start = beginProject(getActiveBackend());
  const plan = { name: "Release", folder: null, source };
  lose(/^POST .*\/events$/, "request");
  await expect(start.run(plan)).rejects.toThrow("fetch failed");

  const { backend } = getActiveBackend();
  setActiveBackendSelection({ backendId: "other", orgId: null });
  // The message is the bare translation key.
  await expect(start.run(plan)).rejects.toThrow("CONVERSATION$START_ENVIRONMENT_CHANGED");
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const [first] = await ProjectsService.listProjects();
  // The start still remembers this project's id, but the list no longer has it.
  await ProjectsService.deleteProject(first?.id ?? "");
  lose(/^POST .*\/projects$/, "request");
  await expect(start.run(plan)).rejects.toThrow("fetch failed");
  // Back from "message" to "project", since the remembered project is gone.
  expect(start.getMissingStep()).toBe("project");
  const project = await start.run(plan);
  expect(project.id).not.toBe(first?.id);
  // The new attempt replaced the old progress, so the new coordinator is told as well.
  expect(await countMessages(project.coordinator_conversation_id ?? "")).toBe(1);
});

test("a later project of the same name stays the user's own", async () => {
  const { source, lose } = await openSource();
  const start = beginProject(getActiveBackend());
  const plan = { name: "Release", folder: null, source };
  lose(/^POST .*\/projects$/, "request");
  // Dates the attempt an hour back. It claims projects created less than 60,000 ms after it, so
  // one created now comes about 59 minutes too late.
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() - 3_600_000);
  await expect(start.run(plan)).rejects.toThrow("fetch failed");
  clock.mockRestore();

  // Name and absence from the earlier list would both fit the attempt; only the creation time
  // rules it out.
  const own = await ProjectsService.createProject({ name: "Release", description: "My goal" });
  expect((await start.run(plan)).id).not.toBe(own.id);
  // Had it been claimed, the plan's empty description would have replaced this one.
  expect(await ProjectsService.getProject(own.id)).toMatchObject({ description: "My goal" });
});
