// @vitest-environment jsdom
import { execFileSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import { mkdtemp, realpath, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { AgentServerConversationService } from "./agent-server-conversation-service.ts";
import { readTurn } from "./open-test-conversation.ts";

/**
 * Taken off the service object without binding, so these functions must not rely on `this`.
 */
const { batchGetAppConversations, createConversation, getStartTask } =
  AgentServerConversationService;

/**
 * Gives a git repository with one commit, so that a worktree has something to branch from. The
 * real path is resolved because a temporary folder may be reached through a symbolic link, and the
 * test compares paths as text.
 */
async function openRepository(): Promise<string> {
  const directory = await realpath(await mkdtemp(join(tmpdir(), "repository-")));
  onTestFinished(() => rm(directory, { recursive: true, force: true, maxRetries: 5 }));
  execFileSync("git", ["init", "--quiet", directory]);
  // Passed on the command line, so that the commit works on a machine without a git identity.
  const author = ["-c", "user.name=Test", "-c", "user.email=test@test"];
  execFileSync("git", [...author, "commit", "--quiet", "--allow-empty", "-m", "First"], {
    cwd: directory,
  });
  return directory;
}

const REHEARSAL = { llm: { model: "rehearsal/rehearsal" }, include_secrets: true };

async function getActiveAgentProfileId(): Promise<string> {
  return (await AgentProfilesService.listProfiles()).active_agent_profile_id ?? "";
}

test("a conversation starts on an agent server, and the agent answers", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await SecretsService.createSecret("TOKEN", "a value");
  await ProfilesService.saveProfile("fast", REHEARSAL);
  const repository = await openRepository();

  // The command prints the branch and the length of the secret, not the secret itself. The doubled
  // slash and the branch name of 257 characters are there for the checks on tags and metadata
  // below.
  const task = await createConversation({
    initialUserMsg: "/fix-ci\nrun: printf '%s %s' $(git branch --show-current) ${#TOKEN}",
    workingDirOverride: `${repository}//`,
    workspaceMode: "new_worktree",
    metadata: { selected_repository: "acme/app", selected_branch: "x".repeat(257) },
    agentProfileId: await getActiveAgentProfileId(),
    agentProfileKind: "velquin",
    agentLlmProfileOverride: "fast",
  });
  const { id } = task;
  expect(task).toMatchObject({
    status: "READY",
    app_conversation_id: id,
    agent_server_url: backend.host,
    request: { initial_message: { role: "user" }, plugins: null },
  });
  const turn = JSON.stringify(await readTurn(id));
  // `a value` has 7 characters, so the 7 shows that the secret reached the shell, and the branch
  // shows a worktree named after the conversation's id.
  expect(turn).toContain(`velquin/${id} 7`);
  expect(turn).toContain("- fix-ci");
  expect(turn).toContain("I have followed your instructions.");

  const secrets = await AgentServerConversationService.getConversationSecretRefs(id);
  expect(secrets).toEqual({ names: ["TOKEN"], includesAllSavedSecrets: false });
  const [conversation] = await batchGetAppConversations([id]);
  expect(conversation).toMatchObject({
    selected_repository: "acme/app",
    llm_model: REHEARSAL.llm.model,
  });
  // The tag has the path without its trailing slashes, while the stored metadata below keeps the
  // text as it was given.
  expect(conversation?.tags).toMatchObject({ workspace: repository, repository: "acme/app" });
  // The overlong branch name is left out of the tags and doesn't fail the start.
  expect(conversation?.tags).not.toHaveProperty("selectedbranch");
  expect(getStoredConversationMetadata(id)).toMatchObject({
    selected_workspace: `${repository}//`,
    workspace_mode: "new_worktree",
  });
});

// Repeats a start and switches the backend one request later each time, at request 0, then 1 and
// so on, until the start ends before the switch is due. Both relays are made from the same agent
// server, so what each has received tells them apart.
test("a switch at any moment of a start leaves the other backend alone", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await SecretsService.createSecret("TOKEN", "a value");
  const agentProfileId = await getActiveAgentProfileId();

  const outcomes: string[] = [];
  for (let moment = 0; outcomes.at(-1) !== "undisturbed"; moment += 1) {
    const other = await openTestRelay({ ...backend, id: `other ${moment}` });
    const first = await openTestRelay({ ...backend, id: `first ${moment}` }, (_, index) => {
      if (index === moment) setActiveBackendSelection({ backendId: other.backend.id, orgId: null });
    });
    setRegisteredBackends(() => [first.backend, other.backend]);
    setActiveBackendSelection({ backendId: first.backend.id, orgId: null });

    const options = { initialUserMsg: "Hello", agentProfileId };
    // Success and failure both become a string, the server's address or the error's message, so
    // that one comparison covers either.
    const outcome = await createConversation(options).then(
      ({ agent_server_url }) => agent_server_url,
      ({ message }: Error) => message,
    );
    const isStarted = first.received.some(({ line }) => line === "POST /api/conversations");
    // After the switch, reads may still reach the other backend, but no request of another kind
    // may.
    expect(other.received.filter(({ line }) => !line.startsWith("GET "))).toEqual([]);
    // Once the creating request has gone out, the start must finish on the first backend; before
    // that, it must stop with the message about the changed environment.
    expect(outcome).toBe(
      isStarted ? first.backend.host : i18n.t(I18nKey.CONVERSATION$START_ENVIRONMENT_CHANGED),
    );
    // The switch fires only if a request with this index came: with 5 requests, moments 0 to 4
    // disturb the start, and moment 5 ends the loop.
    const isDisturbed = moment < first.received.length;
    outcomes.push(isDisturbed ? (isStarted ? "started" : "stopped") : "undisturbed");
  }
  // A single `started` before the end shows that the creating request is the last one, and that a
  // switch one request earlier still stops the start.
  expect(outcomes.slice(-3)).toEqual(["stopped", "started", "undisturbed"]);
});

test("a start that is asked for once more, since its answer got lost, stays one", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await ProfilesService.saveProfile("default", REHEARSAL);
  const options = {
    conversationId: randomUUID(),
    initialUserMsg: "Hello",
    agentProfileId: await getActiveAgentProfileId(),
  };
  // The awaits in the array run one after the other, so the second start meets a conversation that
  // already exists under the id.
  const ids = [await createConversation(options), await createConversation(options)].map(
    ({ app_conversation_id }) => app_conversation_id,
  );
  expect(ids).toEqual([options.conversationId, options.conversationId]);
  const said = (await readTurn(options.conversationId)).filter(({ source }) => source === "user");
  // The repeat must not say the first message again either.
  expect(said).toHaveLength(1);
});

test("a conversation starts on a cloud, and the agent answers", async () => {
  const { setStartPlan, getRequests } = await openTestCloud();
  await setStartPlan({ outcome: "READY", step_ms: 5 });
  const { id: taskId, app_conversation_id } = await createConversation({
    initialUserMsg: "run: echo $((40 + 2))",
  });
  // A cloud first answers with a task that has no conversation yet, so the id is polled for below.
  expect(app_conversation_id).toBeNull();
  const id = await vi.waitFor(async () => {
    const task = await getStartTask(taskId);
    // Throwing makes `waitFor` try again; if time runs out, the last status is the error's
    // message.
    if (!task?.app_conversation_id) throw new Error(task?.status);
    return task.app_conversation_id;
  }, 15_000);
  // The message holds only the sum, so a text of 42 has to come from the command that ran.
  expect(JSON.stringify(await readTurn(id))).toContain('"text":"42\\n"');

  // Only the cloud knows where the conversation runs.
  const content = [{ type: "text" as const, text: "run: echo $((50 + 5))" }];
  await AgentServerConversationService.sendMessage(id, { role: "user", content });
  // The status may still be `finished` from the first turn, so `readTurn` alone could return
  // before the second answer is there.
  await vi.waitFor(async () => {
    expect(JSON.stringify(await readTurn(id))).toContain('"text":"55\\n"');
  }, 15_000);

  const start = (await getRequests()).find(({ method }) => method === "POST");
  expect(start?.headers).toMatchObject({ "x-velquin-client": "agent_tavrel" });
});

test("a cloud's start whose answer got lost is looked for before it is made again", async () => {
  const cloud = await openTestCloud();
  await cloud.setStartPlan({ outcome: "READY", step_ms: 5 });
  // The first start loses its answer after the cloud has got it, the second is lost on the way
  // there, and later ones pass, since their index is past the end. `push` returns the new length,
  // hence the subtraction below.
  const losses = ["answer", "request"] as const;
  const starts: string[] = [];
  const { backend } = await openTestRelay(cloud.backend, ({ line }) =>
    line === "POST /api/v1/app-conversations" ? losses[starts.push(line) - 1] : undefined,
  );
  setRegisteredBackends(() => [cloud.served, backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });

  const arrived = { conversationId: randomUUID(), initialUserMsg: "Begun" };
  await expect(createConversation(arrived)).rejects.toMatchObject({ status: 502 });
  const { status, app_conversation_id } = await createConversation(arrived);
  expect(status).toBe("READY");
  expect(JSON.stringify(await readTurn(app_conversation_id ?? ""))).toContain("Begun");
  // Still one: the second call found the conversation that the first had begun and sent no new
  // start.
  expect(starts).toHaveLength(1);

  const neverArrived = { conversationId: randomUUID(), initialUserMsg: "Not begun" };
  await expect(createConversation(neverArrived)).rejects.toMatchObject({ status: 502 });
  // Only `Date` is faked, 30 seconds ahead; real timers go on, so requests and waits still
  // complete.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 30_000 });
  onTestFinished(() => void vi.useRealTimers());
  expect(await createConversation(neverArrived)).toMatchObject({ app_conversation_id: null });
  // One for `arrived`, then the lost one and its repeat for `neverArrived`.
  expect(starts).toHaveLength(3);
});

// With no backend registered no cloud is active, so both calls take the path for an agent server
// and are refused there.
test("refuses what an agent server can't start", async () => {
  setRegisteredBackends(() => []);
  const gitlabBroker = { project: "acme/app", access: "read" };
  await expect(createConversation({ gitlabBroker })).rejects.toThrow("requires a cloud backend");
  await expect(createConversation({})).rejects.toThrow("needs an agent profile");
  expect(await getStartTask("any")).toBeNull();
});
