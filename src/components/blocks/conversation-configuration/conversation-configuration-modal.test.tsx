// @vitest-environment jsdom
import { screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import {
  getConversationMcpConfig,
  getConversationSecretRefs,
} from "#/api/conversation-service/configure-conversation.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  ConversationConfigurationModal,
  type ConversationConfigurationSection,
} from "./conversation-configuration-modal.tsx";

/**
 * Renders the dialog with a close handler that does nothing, so it stays open for the whole test,
 * and returns the simulated user for the steps that follow.
 */
function openDialog(conversationId: string, section: ConversationConfigurationSection) {
  renderTestElement(
    <ConversationConfigurationModal
      conversationId={conversationId}
      section={section}
      onClose={() => {}}
    />,
  );
  return userEvent.setup();
}

// Goes from input that must be refused to input that is accepted, and checks the conversation
// itself as well as the screen.
test("a new secret is the conversation's at once", async () => {
  const { id } = await openTestConversation();
  const user = openDialog(id, "secrets");
  await user.click(screen.getByText(I18nKey.SECRETS$ADD_NEW_SECRET));
  // A name that starts with a digit, together with a value of blanks, leaves the button disabled.
  await user.type(screen.getByTestId("name-input"), "1KEY");
  await user.type(screen.getByTestId("value-input"), "  ");
  const submit = screen.getByRole("button", { name: I18nKey.SECRETS$ADD_SECRET });
  expect(submit).toHaveProperty("disabled", true);

  await user.clear(screen.getByTestId("name-input"));
  // The name is fine now, but the value still holds only the two blanks, so Enter must not send
  // anything.
  await user.type(screen.getByTestId("name-input"), "KEY{Enter}");
  expect((await getConversationSecretRefs(id)).names).not.toContain("KEY");

  await user.type(screen.getByTestId("value-input"), "v{Enter}");
  const box = await screen.findByRole("checkbox", { name: "KEY" });
  // Checked and disabled is how the list shows what is already attached, so the user can't tick it
  // a second time.
  expect(box).toMatchObject({ checked: true, disabled: true });
  // The conversation is asked too, because the checkbox alone would only prove what the dialog
  // believes.
  expect((await getConversationSecretRefs(id)).names).toContain("KEY");
});

// Covers both ways in: attaching servers that are installed, where the second is refused, and then
// adding a custom one whose name is already in use.
test("MCP servers are added one by one until one fails, and a new one gets a free name", async () => {
  const { id, backend } = await openTestConversation();
  // Three servers, so that one comes after the one that fails and it can be seen that it is never
  // sent.
  for (const name of ["a", "b", "c"]) {
    await SettingsService.createMcpServer(name, { transport: "stdio", command: "x" });
  }
  const path = `/api/conversations/${id}/mcp`;
  // Each fault is used up by one request. The first only delays, so server a goes through; the
  // second refuses b. None is left for the custom server at the end.
  const refuseSecond = [
    { method: "POST", path, delay_ms: 1, times: 1 },
    { method: "POST", path, status: 403, body: { detail: "Not allowed here" }, times: 1 },
  ];
  await fetch(`${backend.host}/api/stand-in/faults`, {
    method: "PUT",
    headers: { "X-Session-API-Key": backend.apiKey },
    body: JSON.stringify({ faults: refuseSecond }),
  });
  // Reads the names from the conversation, in the order of the keys in its configuration.
  const getNames = async () => Object.keys(await getConversationMcpConfig(id));

  const user = openDialog(id, "mcp");
  const boxes = await screen.findAllByRole("checkbox", {
    name: I18nKey.MCP$ATTACH_TO_CONVERSATION,
  });
  // One after the other, as each click has to be rendered before the next one adds to the ticks.
  for (const box of boxes) await user.click(box);
  await user.click(screen.getByTestId("attach-chosen"));
  expect((await screen.findByRole("alert")).textContent).toBe("Not allowed here");
  // Server a stays although b failed, and c was not tried.
  expect(await getNames()).toEqual(["a"]);

  await user.click(screen.getByText(I18nKey.MCP$ADD_CUSTOM));
  await user.type(screen.getByTestId("server-name-input"), "a");
  // The name a is taken both in the settings and in the conversation, so the new server becomes
  // a_1.
  await user.type(screen.getByTestId("url-input"), "https://a.example{Enter}");
  // The add runs on after the key press, so the check is repeated until the second name turns up.
  await waitFor(async () => expect(await getNames()).toEqual(["a", "a_1"]));
});
