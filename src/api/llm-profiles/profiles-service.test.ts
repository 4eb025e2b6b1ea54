/*
 * Drives ProfilesService.validateProfile against a test agent server and checks its three
 * outcomes: a verdict, null, and a rejection. The server is registered and selected first, since
 * the service calls whichever backend is active. Planned faults then replace the server's answer
 * with a bare status.
 */
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ProfilesService } from "./profiles-service.ts";

test("a failed validation blocks a save only when it says something about the profile", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const validate = (llm: Record<string, string>) =>
    ProfilesService.validateProfile("new", { llm, include_secrets: true });

  expect(await validate({ model: " " })).toMatchObject({ valid: false });
  expect(await validate({ model: "openai/gpt-4o" })).toMatchObject({ valid: false });
  expect(await validate({ model: "rehearsal/rehearsal" })).toEqual({ valid: true });
  // 404, 429 and everything from 500 up say nothing about the profile, so the error becomes null.
  for (const status of [404, 429, 500, 503]) {
    await setFaults({ method: "POST", path: "/api/profiles/new/validate", status });
    expect(await validate({})).toBeNull();
  }
  // 422 is in none of those groups, so the error reaches the caller.
  await setFaults({ method: "POST", path: "/api/profiles/new/validate", status: 422 });
  await expect(validate({})).rejects.toMatchObject({ status: 422 });
});
