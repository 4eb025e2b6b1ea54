// @vitest-environment jsdom
import { expect, test } from "vitest";
import { BackendVersionService } from "./backend-version-service.ts";
import { openTestAgentServer } from "./open-test-agent-server.ts";

test("a server tells its versions, but not those that it doesn't know itself", async () => {
  const { backend, setInfo } = await openTestAgentServer();
  const read = () => BackendVersionService.getBackendVersions({ backend, orgId: null });
  const none = { sdk_version: null, tools_version: " ", workspace_version: null };
  // The null version makes app_version count, and its spaces are trimmed, while the blank tools
  // version is read as null.
  await setInfo({ ...none, version: null, app_version: " 1.2.3 " });
  const unknown = { sdkVersion: null, toolsVersion: null, workspaceVersion: null };
  expect(await read()).toEqual({ ...unknown, serviceVersion: "1.2.3" });
  // UNKNOWN is read as no version, so all four fields are null and the whole answer becomes null.
  await setInfo({ ...none, version: "UNKNOWN" });
  expect(await read()).toBeNull();
});
