/*
 * Takes eight pictures of the page while it works with an external agent, for a person to look at;
 * the few expectations mostly make sure that the right moment has come. The first conversation
 * shows slow speech, the finished answer, opened details and the agent's death. The second runs
 * with confirmation and shows a question in two widths, the next question and a refusal.
 */
import { AgentProfilesClient, SettingsClient } from "@velquin/agent-server-client";
import { expect } from "@playwright/test";
import { resolve } from "node:path";
import { createRequire } from "node:module";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

/**
 * A full path, so that the agent's command finds the loader from whichever directory it is started
 * in.
 */
const tsx = createRequire(import.meta.url).resolve("tsx");
const program = resolve(import.meta.dirname, "../platform/agent-server/src/acp/rehearsal-agent.ts");

test("look", async ({ page, stack }) => {
  // The fixed pauses add up to 12.6 seconds, and the three longest waits may take 70 more.
  test.setTimeout(120_000);
  await settleIn(stack, page);
  const client = { host: stack.address, apiKey: stack.sessionApiKey };
  const profiles = new AgentProfilesClient(client);
  const settings = new SettingsClient(client);
  await profiles.saveAgentProfile("external", {
    agent_kind: "acp", acp_server: "custom",
    acp_command: `"${process.execPath}" --import ${tsx} ${program}`,
  });
  // Activation goes by id, so the profile is read back after it was saved by name.
  const { profile } = await profiles.getAgentProfile("external");
  await profiles.activateAgentProfile(profile.id);
  const shoot = (name: string) => page.screenshot({ path: `/tmp/acp-look/${name}.png` });
  await page.setViewportSize({ width: 1600, height: 1000 });
  await page.goto("/");
  const composer = page.getByTestId("chat-input");
  await composer.fill("say slowly: one two three four five six seven eight\nwrite: a.md\n# Title\nHello there\nend\nrun: ls -la; cat a.md\nplay: plan\nplay: answer");
  await composer.press("Enter");
  await page.waitForTimeout(4000);
  await shoot("1-streaming");
  await expect(page.getByTestId("agent-message").last()).toContainText("You said", { timeout: 30_000 });
  await page.waitForTimeout(1000);
  await shoot("2-done");
  // Opens what is folded for the next picture. A button that can't be clicked costs at most half a
  // second and doesn't end the run.
  for (const button of await page.getByRole("button", { expanded: false }).all()) {
    if (await button.isVisible()) await button.click({ timeout: 500 }).catch(() => {});
  }
  await page.waitForTimeout(500);
  await shoot("3-open");
  await composer.fill("play: die");
  await composer.press("Enter");
  await page.waitForTimeout(3000);
  await shoot("4-died");

  // Set before the second conversation begins, so that its actions have to ask.
  await settings.updateSettings({ conversation_settings_diff: { confirmation_mode: true, security_analyzer: null } });
  await page.goto("/");
  await composer.fill("write: a.md\n# Other title\nHello there\nagain\nend\nrun: rm -rf nothing && echo done");
  await composer.press("Enter");
  // Found anew at each use: first it is the writing of the file, and after the confirmation the
  // command.
  const action = page.getByTestId("whole-action");
  await expect(action).toBeVisible({ timeout: 20_000 });
  await page.waitForTimeout(800);
  await shoot("5-asks");
  await page.setViewportSize({ width: 400, height: 800 });
  await page.waitForTimeout(500);
  await shoot("6-asks-400");
  await page.setViewportSize({ width: 900, height: 800 });
  await page.getByRole("button", { name: "Confirm action" }).click();
  // Waits until the second action has taken the place of the first; otherwise the picture and the
  // rejection could meet the wrong one.
  await expect(action).toContainText("rm -rf", { timeout: 20_000 });
  await page.waitForTimeout(800);
  await shoot("7-asks-command");
  await page.getByRole("button", { name: "Reject action" }).click();
  await page.waitForTimeout(2000);
  await shoot("8-refused");
});
