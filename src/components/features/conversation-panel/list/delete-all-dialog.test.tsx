// @vitest-environment jsdom
import { screen, waitFor } from "@testing-library/react";
import { resolveValue, toast, useToasterStore } from "react-hot-toast";
import { expect, onTestFinished, test } from "vitest";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { createConversation } from "#/api/conversation-service/create-conversation.ts";
import { searchConversations } from "#/api/conversation-service/read-conversations.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { DeleteAllDialog } from "./delete-all-dialog.tsx";

/** The page's own shows them with what only browsers have. */
function Toasts() {
  // Messages may be functions of their toast, which `resolveValue` calls. The role lets tests
  // count the toasts.
  return useToasterStore().toasts.map((shown) => (
    <p key={shown.id} role="alert">
      {resolveValue(shown.message, shown)}
    </p>
  ));
}

/**
 * Prepares a server with `count` conversations but doesn't render yet: the dialog reads the list
 * as soon as it mounts, so faults have to be set before `show`.
 */
async function openDialog(count: number) {
  // The toast store is shared by the whole module, so leftovers would appear in the next test.
  onTestFinished(() => toast.remove());
  const { backend, setFaults } = await openTestAgentServer();
  // Has to come before the service calls below, which take no backend as argument and rely on the
  // registered one.
  setRegisteredBackends(() => [backend]);
  await ProfilesService.saveProfile("default", {
    llm: { model: "rehearsal" },
    include_secrets: true,
  });
  const { active_agent_profile_id } = await AgentProfilesService.listProfiles();
  const ids: string[] = [];
  while (ids.length < count) {
    ids.push((await createConversation({ agentProfileId: active_agent_profile_id ?? "" })).id);
  }
  let isClosed = false;
  const show = () =>
    renderTestElement(
      <>
        <Toasts />
        <DeleteAllDialog onClose={() => (isClosed = true)} />
      </>,
    );
  // Looks the button up on each call, so a test sees its current state.
  const confirm = () => screen.getByTestId<HTMLButtonElement>("delete-conversation-modal-confirm");
  // `isClosed` is returned as a function because the plain value would stay false.
  return { ids, setFaults, show, confirm, isClosed: () => isClosed };
}

test("all are deleted but those that can't be, which one message tells", async () => {
  const { ids, setFaults, show, confirm, isClosed } = await openDialog(4);
  const stuck = ids.slice(0, 2);
  // Two of the four deletions fail with status 500, the other two go through.
  await setFaults(
    ...stuck.map((id) => ({ method: "DELETE", path: `/api/conversations/${id}`, status: 500 })),
  );
  show();
  // The button stays disabled until all conversations are read, and a click before that would do
  // nothing.
  await waitFor(() => expect(confirm().disabled).toBe(false));
  confirm().click();
  await waitFor(() => expect(isClosed()).toBe(true));
  // Comparing the whole array proves that two failures give one message, not one each.
  expect(screen.getAllByRole("alert").map(({ textContent }) => textContent)).toEqual([
    "2 conversations could not be deleted.",
  ]);
  const left = (await searchConversations()).items.map(({ id }) => id);
  // Asks the server, not the dialog, and sorts both sides because the order of the search doesn't
  // matter here.
  expect(left.toSorted()).toEqual(stuck.toSorted());
});

test("nothing is deleted when the server can't tell what there is", async () => {
  const { setFaults, show, confirm } = await openDialog(0);
  // The answer is empty but names a further page, so the list can't be read to its end. It must
  // not pass for an empty list.
  const body = { items: [], next_page_id: "again" };
  await setFaults({ method: "GET", path: "/api/conversations/search", body });
  show();
  await screen.findByText(I18nKey.ERROR$GENERIC);
  expect(confirm().disabled).toBe(true);
});
