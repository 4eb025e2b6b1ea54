// @vitest-environment jsdom
import { SettingsClient } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { openTestRelay } from "#/api/open-test-relay.ts";
import { SecretsService } from "./secrets-service.ts";

test.each(["local", "cloud"])(
  "secrets are kept, renamed and deleted on a %s backend",
  async (kind) => {
    const { served } = await openTestCloud();
    // The cloud case keeps the selection that openTestCloud has made.
    if (kind === "local") setActiveBackendSelection({ backendId: served.id, orgId: null });

    await SecretsService.createSecret("TOKEN", "hush", "for tests");
    // No value is given. An agent server therefore has it read from TOKEN, written to KEY, and
    // TOKEN deleted; a cloud gets a single PUT and no POST.
    await SecretsService.updateSecret("TOKEN", "KEY", "renamed");
    expect(await SecretsService.getSecretsOrThrow()).toEqual([
      { name: "KEY", description: "renamed" },
    ]);
    await SecretsService.deleteSecret("KEY");
    // The second deletion meets a 404, which counts as done.
    await SecretsService.deleteSecret("KEY");
    expect(await SecretsService.getSecretsOrThrow()).toEqual([]);
  },
);

test("an agent server's secret keeps its value and its place when only its name changes", async () => {
  const first = await openTestAgentServer();
  const second = await openTestAgentServer();
  const other = { ...second.backend, id: "other" };
  // The requests are numbered from 0: reading OLD, writing NEW, deleting OLD. Each one moves the
  // selection to the other server, so a later step that looked the selection up again would end
  // there.
  const relay = await openTestRelay(first.backend, (_request, index) => {
    setActiveBackendSelection({ backendId: other.id, orgId: null });
    // The old name goes with the third request. Sent once more, that finds nothing.
    if (index === 2) return "answer";
  });
  setRegisteredBackends(() => [relay.backend, other]);
  // Goes to the server directly, past the relay, else this request would shift the numbering.
  await new SettingsClient(first.backend).upsertSecret({ name: "OLD", value: "hush" });

  setActiveBackendSelection({ backendId: relay.backend.id, orgId: null });
  await SecretsService.updateSecret("OLD", "NEW");
  expect(await new SettingsClient(first.backend).getSecret("NEW")).toBe("hush");
  // The array must match in length too, so an OLD left behind would fail here.
  expect(await new SettingsClient(first.backend).listSecrets()).toMatchObject({
    secrets: [{ name: "NEW" }],
  });
  expect(await second.getRequests()).toEqual([]);
});
