import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { AgentProfilesClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { messageText } from "../agent/message-text.ts";
import { eventually, openTestServer } from "../open-test-server.ts";

const program = join(import.meta.dirname, "rehearsal-agent.ts");
const command = [process.execPath, "--import", import.meta.resolve("tsx"), program];

test("look", async () => {
  const server = await openTestServer();
  const profiles = new AgentProfilesClient({ host: server.host, apiKey: "the key" });
  await profiles.saveAgentProfile("ext", { agent_kind: "acp", acp_server: "custom", acp_command: command });
  const { profile } = await profiles.getAgentProfile("ext");
  const { id } = await server.start({ agent_profile_id: profile.id });
  const { durable, frames, reaches } = await server.watch(id);
  await server.say(id, "Hello\nwrite: a.txt\nHi\nend\nrun: echo $HOME\nplay: plan");
  await eventually(() => expect(frames.some((f) => JSON.stringify(f).match(/"finished"|"error"/))).toBe(true));
  console.log(JSON.stringify(durable().map((f) => f.event), null, 1));
  console.log(JSON.stringify(await server.client.getConversation(id), null, 1));
});
