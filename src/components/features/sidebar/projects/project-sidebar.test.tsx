// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { ProjectSidebar } from "./project-sidebar.tsx";

test("a project that isn't there is not asked for again and again", async () => {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  await new SettingsClient(backend).updateExperimentalFeature("projects", true);
  const path = "/api/projects/gone";
  // Both requests get a 404, the project's after 20 ms and the conversations' after 40, so the
  // first failure is known while the second request is still under way.
  const answer = { method: "GET", status: 404 };
  await setFaults(
    { ...answer, path, delay_ms: 20 },
    { ...answer, path: `${path}/conversations`, delay_ms: 40 },
  );
  // Without a conversation id, because only then does the sidebar show the not-found text.
  renderTestElement(<ProjectSidebar projectId="gone" conversationId={null} />);

  await screen.findByText(I18nKey.PROJECTS$NOT_FOUND);
  // Leaves time for a repeated request to reach the server before the requests are counted;
  // exactly one is expected.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(
    (await getRequests()).filter((request) => request.path === `${path}/conversations`),
  ).toHaveLength(1);
});
