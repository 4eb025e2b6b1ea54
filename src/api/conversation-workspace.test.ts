/*
 * Checks which folder a new conversation works in, which folder's hooks it runs, and whether its
 * start may choose a runtime. Each test opens a server of its own and makes it the active backend,
 * then plans what that server tells of its home directory or its runtimes before it asks for a
 * workspace. The paths that come back show how the server's home, the attached folder and the
 * conversation's id are combined.
 */
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { resolveAbsoluteAgentServerPath } from "./agent-server-home.ts";
import {
  resolveConversationHooksProjectDir,
  resolveNewConversationWorkspace,
} from "./conversation-workspace.ts";
import { openTestAgentServer } from "./open-test-agent-server.ts";

/**
 * Makes a fresh test server the only registered backend; `homeRequests` counts how often its home
 * directory was asked for.
 */
async function openActiveServer() {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  const homeRequests = async () =>
    (await server.getRequests()).filter(({ path }) => path === "/api/file/home").length;
  return { ...server, homeRequests };
}

const id = "0b9f7a52-0000-4000-8000-000000000000";

test("a path is made absolute below the server's home, which is asked for once", async () => {
  const { setFaults, homeRequests } = await openActiveServer();
  // The empty answer is given once. The failure must not be remembered, or the paths below would
  // fail with it.
  await setFaults({ method: "GET", path: "/api/file/home", body: { home: "" }, times: 1 });
  await expect(resolveAbsoluteAgentServerPath("a")).rejects.toThrow("an empty home directory");

  await setFaults({ method: "GET", path: "/api/file/home", body: { home: "/home/me/" } });
  // Each path with its result. Nothing and "/" both mean the home itself, a relative path loses
  // its last slash, and absolute ones, also with a Windows drive, stay as they are down to a
  // trailing space.
  const cases = {
    "": "/home/me",
    "/": "/home/me",
    "workspace/project/": "/home/me/workspace/project",
    "/srv/app ": "/srv/app ",
    "C:\\repo": "C:\\repo",
  };
  const resolved = Object.keys(cases).map((path) => resolveAbsoluteAgentServerPath(path));
  expect(await Promise.all(resolved)).toEqual(Object.values(cases));
  // One request for the failure above and one that all five paths share, though they were resolved
  // at the same time.
  expect(await homeRequests()).toBe(2);
});

test("a conversation works in the attached folder or in one of its own", async () => {
  const { setInfo, setFaults } = await openActiveServer();
  await setFaults({ method: "GET", path: "/api/file/home", body: { home: "/home/me" } });
  const start = { conversationId: id, inContainer: false };
  // Without an attached folder the conversation gets one named after its id without the hyphens,
  // while the hooks come from the root above it.
  expect(await resolveNewConversationWorkspace(start)).toEqual({
    workingDir: "/home/me/workspace/project/0b9f7a52000040008000000000000000",
    hooksProjectDir: "/home/me/workspace/project",
    isolated: false,
    runtimeSelectable: false,
  });
  // Docker as the current runtime doesn't isolate by itself: "local" is available too, so the
  // start may choose.
  await setInfo({
    conversation_runtime: "docker",
    available_conversation_runtimes: ["local", "docker"],
  });
  const attached = { ...start, workingDir: "/srv/app " };
  expect(await resolveNewConversationWorkspace(attached)).toMatchObject({
    workingDir: "/srv/app ",
    hooksProjectDir: "/srv/app ",
    runtimeSelectable: true,
  });
  // In a container the attached folder's hooks don't run.
  const contained = { ...attached, inContainer: true };
  expect(await resolveNewConversationWorkspace(contained)).toMatchObject({ hooksProjectDir: null });
});

test("a server that isolates its conversations takes no folder of the host", async () => {
  const { setInfo } = await openActiveServer();
  await setInfo({ conversation_runtime: "docker", available_conversation_runtimes: ["docker"] });
  const start = { conversationId: id, inContainer: false };
  // A child may name "/workspace", as that is the directory it is told by its parent.
  const inherited = { ...start, workingDir: "/workspace", parentConversationId: "parent" };
  for (const options of [start, inherited]) {
    expect(await resolveNewConversationWorkspace(options)).toEqual({
      workingDir: "/workspace",
      hooksProjectDir: null,
      isolated: true,
      runtimeSelectable: false,
    });
  }
  // The same folder without a parent, another folder despite a parent, and a repository are each
  // refused.
  for (const refused of [
    { ...start, workingDir: "/workspace" },
    { ...inherited, workingDir: "/srv/app" },
    { ...start, selectedRepository: "acme/app" },
  ]) {
    await expect(resolveNewConversationWorkspace(refused)).rejects.toThrow(
      i18n.t(I18nKey.HOME$ISOLATED_WORKSPACE_NOTICE),
    );
  }
  // An existing conversation has no hooks folder here either, though `inContainer` is left at
  // false.
  expect(await resolveConversationHooksProjectDir("/srv/app")).toBeNull();
});
