// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { joinLocalSource } from "./join-local-source.ts";
import { readInstalled } from "./read-installed.ts";
import { TavrelExtensionsService } from "./tavrel-extensions-service.ts";

async function openAgentServer() {
  const server = await openTestAgentServer();
  setRegisteredBackends(() => [server.backend]);
  setActiveBackendSelection({ backendId: server.backend.id, orgId: null });
  return server;
}

test("an app's requests stay on the agent server", async () => {
  const { getRequests, backend } = await openAgentServer();
  // The first, second and last are refused by their beginning. The other two begin with a single
  // slash, but the URL parser reads a backslash as a slash and drops a tab, so both would lead to
  // another host.
  for (const path of [
    "server_info",
    "//elsewhere.example/",
    String.raw`/\elsewhere.example/`,
    "/\t/elsewhere.example/",
    `${backend.host}/server_info`,
  ]) {
    await expect(TavrelExtensionsService.requestAgentServer({ path })).rejects.toThrow(
      "root-relative",
    );
  }
  // The refusal has to come before anything is sent. Two slashes are allowed further on, as in the
  // query below.
  expect(await getRequests()).toEqual([]);
  const info = await TavrelExtensionsService.requestAgentServer({ path: "/server_info?a=//b" });
  expect(info).toHaveProperty("version");
});

test("a server that can't do it tells so, and one that has lost the app says that", async () => {
  const { setFaults, setInfo } = await openAgentServer();
  const path = "/api/tavrel-extensions/installed";
  // "Not Found" names no app, so the route itself is taken to be missing.
  await setFaults({ method: "GET", path, status: 404, body: { detail: "Not Found" } });
  await expect(TavrelExtensionsService.listInstalled()).rejects.toMatchObject({
    name: "TavrelExtensionsUnsupportedError",
    reason: "missing-api",
  });
  // This text contains the app's name, so the server's own error comes through instead.
  const detail = "Tavrel extension 'demo-page' is not installed.";
  await setFaults({ method: "DELETE", path: `${path}/demo-page`, status: 404, body: { detail } });
  await expect(TavrelExtensionsService.uninstall("demo-page")).rejects.toMatchObject({
    response: { detail },
  });

  // Enabling with a consent asks for the capability first, and ends there without it.
  await setInfo({ capabilities: [] });
  const consent = { revision: "1", secret_refs: [] };
  await expect(TavrelExtensionsService.setEnabled("demo-page", true, consent)).rejects.toThrow(
    "Upgrade Agent Server",
  );
});

test("an app is listed whatever its server leaves empty", () => {
  // Version 2 is read as 1, and null for a backend as none. A backend with null for its secrets is
  // kept with an empty list.
  const manifest = { schema_version: 2, display_name: null, icon: null, backend: null };
  const app = { name: "notes", enabled: true, installed_at: "2026-01-01T00:00:00Z", manifest };
  const withProgram = { ...app, manifest: { ...manifest, backend: { secret_refs: null } } };
  const listed = readInstalled({ tavrel_extensions: [app, withProgram, null] });
  expect(listed.map((read) => read.manifest.backend)).toEqual([undefined, { secret_refs: [] }]);
});

// Slashes at the joint are reduced to one, and a backslash is used only where the source has no
// slash. A blank folder and remote sources, also in the form user@host:path, leave the request as
// it was.
test.each([
  ["/srv/apps", "demo", "/srv/apps/demo", null],
  ["/srv/apps/", "/demo", "/srv/apps/demo", null],
  ["C:\\apps\\", "\\demo", "C:\\apps\\demo", null],
  ["/srv/apps", "  ", "/srv/apps", "  "],
  ["github:owner/repo", "apps/demo", "github:owner/repo", "apps/demo"],
  ["git@host.example:owner/repo", "demo", "git@host.example:owner/repo", "demo"],
])("%s with the folder %s", (source, folder, joined, rest) => {
  expect(joinLocalSource({ source, repo_path: folder })).toEqual({
    source: joined,
    repo_path: rest,
  });
});
