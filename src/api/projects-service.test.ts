/*
 * Checks against a test agent server that `ProjectsService` leaves out or mends odd records, and
 * rejects an answer that has no list at all. The backend has to be registered and selected before
 * the service is called, as the service takes no backend itself.
 */
import { expect, test } from "vitest";
import { openTestAgentServer } from "./open-test-agent-server.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "./backend-registry/active-backend-store.ts";
import { ProjectsService } from "./projects-service.ts";

test("an odd record of another server costs none of the others", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const answer = (path: string, body: unknown) => ({ method: "GET", path, status: 200, body });
  await setFaults(
    answer("/api/projects", {
      projects: [null, { id: "a", name: 5 }, { id: "b", name: "Release" }],
    }),
    answer("/api/projects/b/conversations", {
      coordinator: 7,
      conversations: [null, { conversation_id: "c", title: "\u200b ", pull_requests: [null] }],
    }),
    answer("/api/projects/b/artifacts", {}),
  );
  // Null and "a", whose name is a number, drop out; "b" stays, with an empty text for its missing
  // date.
  expect(await ProjectsService.listProjects()).toMatchObject([{ id: "b", updated_at: "" }]);
  expect(await ProjectsService.listConversations("b")).toMatchObject({
    coordinator: null,
    conversations: [{ conversation_id: "c", title: "", attention: "idle", pull_requests: [] }],
  });
  // An empty object isn't an empty list, so this one fails.
  await expect(ProjectsService.listArtifacts("b")).rejects.toThrow("doesn't understand");
});
