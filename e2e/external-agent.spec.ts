import { join } from "node:path";
import { expect } from "@playwright/test";
import { settleIn } from "./save-preferences.ts";
import { test } from "./stack.ts";

const program = join(import.meta.dirname, "../platform/agent-server/src/acp/rehearsal-agent.ts");
const command = [process.execPath, "--import", import.meta.resolve("tsx"), program, "--needs-key"];

test("an external agent shows its models once it has its key, and answers in a conversation", async ({
  page,
  stack,
}) => {
  await settleIn(stack, page);
  // The form begins with an agent that would first have to be downloaded.
  await page.route("**/api/acp/discover_models", (route) =>
    route.request().postDataJSON().agent_settings.acp_server === "custom"
      ? route.continue()
      : route.fulfill({ json: { available_models: [], efforts_by_model: {} } }),
  );
  await page.goto("/agents");
  await page.getByTestId("add-agent-profile").click();
  await page.getByTestId("agent-profile-name").fill("outsider");
  await page.getByText("ACP (external subprocess)").click();
  await page.getByTestId("agent-acp-command").fill(command.join(" "));
  await page.getByTestId("agent-secrets-section").getByText("Secrets").first().click();
  await expect(page.getByTestId("agent-acp-custom-model")).toBeVisible();

  await page.getByTestId("agent-secrets-add").click();
  await page.getByTestId("name-input").fill("REHEARSAL_API_KEY");
  await page.getByTestId("value-input").fill("open sesame");
  await page.keyboard.press("Enter");
  await page.getByTestId("agent-acp-model").click();
  await page.getByRole("option", { name: "Thorough" }).click();
  await page.getByTestId("save-agent-profile").click();
  const profile = page.getByTestId("agent-profile-outsider");
  await profile.getByTestId("agent-profile-menu-button").click();
  await page.getByTestId("agent-profile-set-active").click();
  await expect(profile).toContainText("Active");

  await page.getByRole("link", { name: "Home" }).click();
  await page.getByTestId("chat-input").fill("play: recall");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("agent-message")).toContainText("I have heard:");
});
