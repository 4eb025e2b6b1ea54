/*
 * Creates an automation from a template against two test services, with a failure in the first
 * attempt and a change of backend during the second. Both attempts share one map of uploads, which
 * carries the archive's path from the failed attempt to the next. The checks then ask each backend
 * in turn what it holds, and unpack the stored archive.
 */
import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "../../../../../platform/automation-backend/src/open-test-service.ts";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import {
  getActiveBackend,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import { SETUP_REGISTRY } from "#/manifests/setup-registry.ts";
import { parseTarball } from "#/utils/automations/parse-tarball.ts";
import { createFromSetup } from "./create-from-setup.ts";

async function openBackends() {
  const first = await openTestService({ STAND_IN_CONTROL: "1" });
  const second = await openTestService();
  // The ids are the places in the list, so `switchTo(0)` selects `first`, the one whose `control`
  // the test uses.
  setRegisteredBackends(() =>
    [first, second].map(({ address: host }, index) => {
      const id = String(index);
      return { id, name: id, host, apiKey: "", kind: "local" } as const;
    }),
  );
  onTestFinished(() => setRegisteredBackends(() => []));
  const switchTo = (index: number) =>
    setActiveBackendSelection({ backendId: String(index), orgId: null });
  switchTo(0);
  return { control: first.control, switchTo };
}

const request = {
  entry: SETUP_REGISTRY.findById("slack-standup-digest") as SetupManifestEntry,
  values: { channel: "standup", hours: 24, schedule: "0 9 * * 1", timezone: "UTC" },
  options: {},
};

test("a script is uploaded once, and all goes to where the user has asked for it", async () => {
  const { control, switchTo } = await openBackends();
  const active = getActiveBackend();
  const uploads = new Map<string, string>();
  // The 500 meets the creation and not the upload before it: the map holds a path after the
  // failure.
  await control("POST", "answers", { method: "POST", path: "/v1", status: 500 });
  const attempt = () => createFromSetup(active, request, { lostSince: null, uploads });
  await expect(attempt()).rejects.toMatchObject({ status: 500 });
  const [path] = uploads.values();

  const creating = attempt();
  // The second attempt has begun but isn't awaited yet, so the selection changes while it is under
  // way.
  switchTo(1);
  const { id, tarball_path } = await creating;
  expect(tarball_path).toBe(path);
  // This asks the second backend, which must have received nothing. The archive can be fetched
  // only after switching back.
  expect((await AutomationService.listAutomations()).total).toBe(0);
  switchTo(0);
  const archive = await AutomationService.fetchTarballBytes(id);
  const files = await parseTarball(archive, { maxTotalBytes: 100_000 });
  expect(files.map((file) => file.path)).toEqual(["main.py", "setup.sh", "config.json"]);
  // Neither the schedule nor the time zone goes into the program's config, and `dryRun` is there
  // without having been answered.
  const config = { channel: "standup", hours: 24, dryRun: false };
  expect(JSON.parse(files[2]?.text ?? "")).toEqual(config);
});
