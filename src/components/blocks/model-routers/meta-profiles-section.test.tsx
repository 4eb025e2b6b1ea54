// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { MetaProfilesClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { MetaProfilesSection } from "./meta-profiles-section.tsx";

test("editing a router keeps its classes, which the editor doesn't show", async () => {
  // The backend has to be registered and selected before anything is rendered, since the section
  // takes the active one from there. The same backend serves the client that prepares and checks
  // the data.
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const routers = new MetaProfilesClient(backend);
  const classes = [{ name: "bug", model: "strong" }];
  await routers.saveMetaProfile("router", {
    classifier_model: "judge",
    prompt_template: "",
    model_table: null,
    classes,
  });

  // Collects each report in order, so the test can tell a closed editor from one that never
  // opened.
  const edits: boolean[] = [];
  renderTestElement(
    <MetaProfilesSection embedded onEditingChange={(isEditing) => edits.push(isEditing)} />,
  );
  // The queries wait, because the list comes from a request and the editor opens only after the
  // router has been fetched.
  await userEvent.click(await screen.findByText(I18nKey.BUTTON$EDIT));
  await userEvent.type(await screen.findByTestId("meta-profile-model-table"), "- strong");
  await userEvent.click(screen.getByTestId("save-meta-profile"));
  // The three values are the list at the start, the opened editor and the list after saving.
  // Waiting for the last one makes sure that the save is done before the router is read back.
  await vi.waitFor(() => expect(edits).toEqual([false, true, false]));
  expect((await routers.getMetaProfile("router")).config).toMatchObject({
    classes,
    classifier_model: "judge",
    model_table: "- strong",
  });
});
