/*
 * Checks, against a test agent server, that `getCatalog` returns a sound catalog unchanged and
 * rejects all of it when one entry, or the array itself, is wrong.
 */
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "./backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "./open-test-agent-server.ts";
import { ToolCatalogService } from "./tool-catalog-service.ts";

const tool = {
  name: "glob",
  user_selectable: true,
  usable: true,
  in_default_set: false,
  description: "",
};

test("a list of tools counts only whole", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const answer = (body: unknown) =>
    setFaults({ method: "GET", path: "/api/tools/catalog", status: 200, body });

  await answer({ tools: [tool] });
  expect(await ToolCatalogService.getCatalog()).toEqual([tool]);
  // The first entry is sound, yet the call must fail: `undefined` is no boolean, and the name,
  // still readable, tells which entry is at fault.
  await answer({ tools: [tool, { ...tool, name: "grep", usable: undefined }] });
  await expect(ToolCatalogService.getCatalog()).rejects.toThrow('(name="grep")');
  // A bare string has no field to take a name from, so the placeholder appears.
  await answer({ tools: [tool, "grep"] });
  await expect(ToolCatalogService.getCatalog()).rejects.toThrow('(name="<malformed>")');
  await answer({});
  await expect(ToolCatalogService.getCatalog()).rejects.toThrow("missing the tools array");
});
