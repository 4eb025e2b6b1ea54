/*
 * Leads a new user from the first screen to the first answer, once with a language model and once
 * with an external agent. The profiles fixture clears the server's model profiles around each
 * test, as onboarding depends on there being none. The model is an endpoint with scripted replies,
 * the external agent a program from this repository, so neither test needs an account. Both talk
 * to the server directly as well, to prepare it or to check what the page has saved.
 */
import { join } from "node:path";
import { AgentProfilesClient, ProfilesClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import {
  openTestEndpoint,
  refused,
  streamed,
} from "../platform/agent-server/src/models/open-test-endpoint.ts";
import type { Surroundings } from "./create-surroundings.ts";
import { savePreferences } from "./save-preferences.ts";
import { test as base } from "./stack.ts";

const connect = ({ address, sessionApiKey }: Surroundings) => ({
  host: address,
  apiKey: sessionApiKey,
});

/** On a server where nobody has chosen a language model. */
const test = base.extend<{ profiles: ProfilesClient }>({
  profiles: async ({ stack }, provide) => {
    // With neither an agreement nor a language settled beyond these values, and no model, the app
    // treats the user as new.
    await savePreferences(stack, { user_consents_to_analytics: false, language: null });
    const profiles = new ProfilesClient(connect(stack));
    const deleteAll = async () => {
      for (const { name } of (await profiles.listProfiles()).profiles) {
        await profiles.deleteProfile(name);
      }
    };
    // Other tests may have left profiles on the same server, so it clears before as well as after.
    await deleteAll();
    await provide(profiles);
    // Agents would go on asking an endpoint that is gone.
    await deleteAll();
  },
});

test("a new user comes by keyboard to the first answer, and hears of a wrong key before", async ({
  page,
  profiles,
}) => {
  // The order matters, since each request uses up one reply: the wrong key gets the 401, the right
  // one "OK", and the greeting its answer. The last is for a request that follows the greeting.
  const endpoint = await openTestEndpoint(
    refused(401, "Incorrect API key provided."),
    streamed([{ content: "OK" }]),
    streamed([{ content: "Good morning." }]),
    streamed([{ content: "A greeting" }]),
  );
  try {
    await page.goto("/");
    // The first choice has the focus already, so Enter alone takes it.
    await expect(page.getByRole("radio", { name: /^Velquin/ })).toBeFocused();
    await page.keyboard.press("Enter");
    await page.getByRole("tab", { name: "Advanced" }).click();
    await page.getByLabel("Custom Model").fill(endpoint.access.model);
    await page.getByLabel("Base URL").fill(endpoint.access.baseUrl ?? "");
    const key = page.getByLabel("API Key");
    await key.fill("wrong");
    await key.press("Enter");
    await expect(page.getByRole("alert")).toContainText("Incorrect API key provided.");
    // A key that was refused must not leave a profile behind.
    expect((await profiles.listProfiles()).profiles).toEqual([]);

    await key.fill("right");
    await key.press("Enter");
    await expect(page.getByTestId("onboarding-hello-input")).toBeFocused();
    // Nothing is typed, so the field has to come with a greeting that can be sent as it is.
    await page.keyboard.press("Enter");
    await expect(page.getByTestId("agent-message")).toContainText("Good morning.");
    // After loading anew, the answer can only come from what the server has stored.
    await page.reload();
    await expect(page.getByTestId("agent-message")).toContainText("Good morning.");
  } finally {
    await endpoint.close();
  }
});

test("a new user gives an external agent its key, and has it answer", async ({
  page,
  stack,
  profiles: _profiles,
}) => {
  const agents = new AgentProfilesClient(connect(stack));
  // Read before the new profile is saved, so the first entry is one that can take over at the end.
  const { profiles: others } = await agents.listAgentProfiles();
  // In place of the program that would first have to be downloaded.
  const program = join(import.meta.dirname, "../platform/agent-server/src/acp/rehearsal-agent.ts");
  // The profile has the name that the onboarding uses for Codex, but its own command. The running
  // Node starts it, and tsx is given by its full address, so the agent's working folder doesn't
  // matter.
  await agents.saveAgentProfile("codex", {
    agent_kind: "acp",
    acp_server: "codex",
    acp_command: [process.execPath, "--import", import.meta.resolve("tsx"), program],
  });
  await page.goto("/");
  await page.getByText("OpenAI's Codex agent.").click();
  await page.getByRole("button", { name: "Next" }).click();
  await page.getByLabel("OPENAI_API_KEY").fill("sk-secret");
  await page.getByRole("button", { name: "Next" }).click();
  await page.getByTestId("onboarding-hello-input").fill("play: recall");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("agent-message")).toContainText("I have heard:");

  // Another agent becomes active before this one is deleted, so the server isn't left with an
  // active profile that is gone.
  await agents.activateAgentProfile(others[0]?.id ?? "");
  await agents.deleteAgentProfile("codex");
});
