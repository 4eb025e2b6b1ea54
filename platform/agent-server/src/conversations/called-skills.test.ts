/*
 * Checks, against a real test server, that agents get the skills which messages call and can find
 * the files beside them. The first test has a scripted model run a skill's script, then sends more
 * messages and forks the conversation to show that the skill is handed over once. The second
 * installs a plugin and has an external agent repeat what it was told.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import {
  AgentProfilesClient,
  type ConversationEvent,
  PluginsClient,
} from "@velquin/agent-server-client";
import { expect, onTestFinished, test } from "vitest";
import { messageText } from "../agent/message-text.ts";
import { openTestEndpoint, streamed, toolCall } from "../models/open-test-endpoint.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

/**
 * It can be called in two ways that the tests use: by its name, as "/stamp", and by its trigger
 * words.
 */
const SKILL =
  "---\nname: stamp\ntriggers: [rubber stamp]\n---\nRun `scripts/stamp.sh` beside this.";

async function writeSkill(folder: string) {
  await mkdir(join(folder, "scripts"), { recursive: true });
  // The script prints `$0`, the path it was run by, so its output proves which copy of the skill
  // was used.
  await writeFile(join(folder, "SKILL.md"), SKILL);
  await writeFile(join(folder, "scripts/stamp.sh"), "echo stamped by $0");
}

/**
 * Gives the path of the first skill file that a text mentions, or an empty string when there is
 * none.
 */
const findLocation = (text: string) => /Skill location: (.*?SKILL\.md)/.exec(text)?.[1] ?? "";

/**
 * One entry for each message of the user, also for those that call nothing, so positions in the
 * result match the order of the messages.
 */
const calledSkills = (events: ConversationEvent[]) =>
  events.flatMap((event) =>
    event.kind === "MessageEvent" && event.source === "user" ? [event.activated_skills] : [],
  );

test("an agent runs the script of a skill that the first message calls, and is told of it once", async () => {
  const server = await openTestServer();
  await writeSkill(join(server.directory, ".velquin/skills/stamp"));
  const endpoint = await openTestEndpoint(
    (response) => {
      // The scripted model knows the script's place only from the last message it was sent, so the
      // command works only if the server has told the location there.
      const told = String(endpoint.requests.at(-1)?.messages.at(-1)?.content);
      const command = `sh ${dirname(findLocation(told))}/scripts/stamp.sh`;
      streamed([toolCall("terminal", { command })])(response);
    },
    streamed([{ content: "Done." }]),
  );
  onTestFinished(endpoint.close);
  await server.profiles.saveProfile("small", {
    llm: { model: "small", base_url: endpoint.access.baseUrl, stream: true },
    include_secrets: true,
  });
  const message = (text: string) => ({
    role: "user" as const,
    content: [{ type: "text" as const, text }],
  });
  const { id } = await server.start({
    autotitle: false,
    agent_launch_additions: { selected_llm_profile_ref: "small" },
    initial_message: { ...message("Rubber stamp it."), run: true },
  });
  const { socket, durable, reaches } = await server.watch(id);
  await reaches("finished");
  const events = () => durable().map(({ event }) => event);
  const observed = events().find((event) => event.kind === "ObservationEvent");
  const script = join(server.directory, ".velquin/skills/stamp/scripts/stamp.sh");
  expect(JSON.stringify(observed)).toContain(`stamped by ${script}`);

  // Messages keep their order, whatever has to be read for them.
  const texts = ["/stamp", "one", "rubber stamp", "two"];
  // They are sent without waiting for one another, so the order seen below is the server's doing.
  for (const text of texts) socket.send(JSON.stringify(message(text)));
  await eventually(() => expect(events().map(messageText).slice(-4)).toEqual(texts));
  // Only "Rubber stamp it." at the start activates the skill. "/stamp" and "rubber stamp" would
  // call it too, but the agent has been told of it by then.
  expect(calledSkills(events())).toEqual([["stamp"], [], [], [], []]);

  const last = events().at(-1)?.id ?? "";
  // Forking from the last event takes over the earlier messages, and with them the knowledge that
  // the skill was already told.
  const fork = await server.client.forkConversation(id, { from_event_id: last });
  await server.client.sendEvent(fork.id, message("rubber stamp"));
  const forked = await server.watch(fork.id);
  // The slice drops the first message, which did activate the skill. What remains is the four
  // messages from the socket and the one sent to the fork, five in all, each with an empty list.
  await eventually(() =>
    expect(calledSkills(forked.durable().map(({ event }) => event)).slice(1)).toEqual(
      Array(5).fill([]),
    ),
  );
});

test("an external agent is told where the files of a plugin's skill are", async () => {
  const server = await openTestServer();
  const source = join(server.directory, "tools");
  await writeSkill(join(source, "plugins/office/skills/stamp"));
  const options = { host: server.host, apiKey: "the key" };
  const { install_path } = await new PluginsClient(options).installPlugin({
    source,
    repo_path: "plugins/office",
  });
  const answer = await server.ask("POST", "/api/skills", { body: '{"load_user": true}' });
  // The list of skills names the folder the plugin came from, whereas the agent is given the
  // installed copy, as the last line checks.
  const shown = join(source, "plugins/office/skills/stamp/SKILL.md");
  expect(await answer.json()).toMatchObject({ skills: [{ source: shown }] });

  const profiles = new AgentProfilesClient(options);
  const program = join(import.meta.dirname, "../acp/rehearsal-agent.ts");
  await profiles.saveAgentProfile("external", {
    agent_kind: "acp",
    acp_server: "custom",
    acp_command: [process.execPath, "--import", import.meta.resolve("tsx"), program],
    acp_args: ["--memory", join(server.directory, "agent")],
  });
  const { profile } = await profiles.getAgentProfile("external");
  const { id } = await server.start({ agent_profile_id: profile.id });
  const { durable, reaches } = await server.watch(id);
  await server.say(id, "play: recall\nThen the rubber stamp.");
  await reaches("finished");
  const heard = durable().map(({ event }) => messageText(event));
  // The location is looked for in the last event but one.
  expect(findLocation(heard.at(-2) ?? "")).toBe(`${install_path}/skills/stamp/SKILL.md`);
});
