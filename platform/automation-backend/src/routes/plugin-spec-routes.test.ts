/*
 * Takes the program of a plugin from the preflight through the install to the unpacked tarball,
 * and then sends requests that have to end in 422. Each test opens a service for itself. The
 * requests share one plugin and one template, and each case overrides just the part that it is
 * about.
 */
import { execFileSync } from "node:child_process";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "../open-test-service.ts";

const plugin = { source: "github:Velquin/extensions", repo_path: "plugins/disk-space" };
/**
 * "unresolved" doesn't have the form of a commit, so the install skips its comparison with the
 * revision of the plugin.
 */
const template = { id: "plugin-spec:disk-space", version: "unresolved" };
const request = { name: "Disk", plugin, template };

test("a plugin's program is installed once, and finds what the user has chosen", async () => {
  const { ask, download } = await openTestService();
  const { json } = await ask("GET", `/v1/plugin-spec/preflight?${new URLSearchParams(plugin)}`);
  expect(json).toMatchObject({
    manifest: { name: "disk-space", config_schema: { required: expect.any(Array) } },
    resolved_ref: null,
    suggested_trigger: { schedule: "0 9 * * *" },
  });

  const config = { folder: "/data" };
  const made = await ask("POST", "/v1/plugin-spec", { ...request, config });
  expect(made).toMatchObject({
    status: 201,
    json: {
      trigger: json.suggested_trigger,
      plugin_spec: { plugin, config: { folder: "/data", minimum_free: 10, unit: "percent" } },
    },
  });
  // The same template id finds the automation made above, so the answer is 200 with the first
  // config, and the other folder is ignored.
  const again = await ask("POST", "/v1/plugin-spec", { ...request, config: { folder: "/" } });
  expect(again).toEqual({ status: 200, json: made.json });

  const path = `/v1/${made.json.id}`;
  const refused = await ask("PATCH", path, { config: { unit: "litres" } });
  expect(refused.json.errors[0].field).toBe("config.unit");
  await ask("PATCH", path, { config: { folder: "/other" } });
  const folder = await mkdtemp(join(tmpdir(), "plugin-program-"));
  onTestFinished(() => rm(folder, { recursive: true, maxRetries: 5 }));
  // Downloaded after the change, so `config.json` in it has to hold "/other" and no longer the
  // folder of the install.
  await writeFile(join(folder, "bundle"), await download(`${path}/tarball`));
  execFileSync("tar", ["-xzf", "bundle"], { cwd: folder });
  const readUnpacked = (name: string) => readFile(join(folder, name), "utf8");
  expect(JSON.parse(await readUnpacked("config.json"))).toMatchObject({ folder: "/other" });
  expect(await readUnpacked("main.py")).toContain("config.json");
});

// A change is spread over the request at its top level only. A case that gives `plugin` therefore
// replaces it whole, and the first two have no `repo_path` at all.
test.each([
  [{ plugin: { source: "/etc" } }, "Its source has to be"],
  [{ plugin: { source: "file:///etc" } }, "Its source has to be"],
  [{ plugin: { ...plugin, repo_path: "../.." } }, "is no folder in it"],
  [{ plugin: { ...plugin, repo_path: "plugins/release-notes" } }, "brings no program"],
  [{ config: { minimum_free: "ten" } }, "whole number"],
])("%j is refused", async (change, reason) => {
  const { ask } = await openTestService();
  const answer = await ask("POST", "/v1/plugin-spec", { ...request, ...change });
  expect(answer.status).toBe(422);
  expect(JSON.stringify(answer.json)).toContain(reason);
});
