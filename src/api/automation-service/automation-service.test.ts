import { expect, onTestFinished, test } from "vitest";
import { openTestService } from "../../../platform/automation-backend/src/open-test-service.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import type { AutomationImportSpec } from "#/types/automation.ts";
import { createTarGz } from "#/utils/automations/create-tar-gz.ts";
import { bytesToBase64 } from "#/utils/data/base64.ts";
import { AutomationService } from "./automation-service.api.ts";

async function openBackend(id: string) {
  const service = await openTestService({ STAND_IN_CONTROL: "1" });
  const backend: Backend = {
    id,
    name: id,
    host: service.address,
    apiKey: "",
    kind: "local",
  };
  return { ...service, backend };
}

async function openBackends() {
  const first = await openBackend("first");
  const second = await openBackend("second");
  setRegisteredBackends(() => [first.backend, second.backend]);
  const switchTo = ({ backend }: { backend: Backend }) =>
    setActiveBackendSelection({ backendId: backend.id, orgId: null });
  switchTo(first);
  onTestFinished(() => setRegisteredBackends(() => []));
  return { first, second, switchTo };
}

const SPEC: AutomationImportSpec = {
  name: "Summary",
  prompt: "Sum it up",
  enabled: true,
  trigger: { type: "schedule", schedule: "0 9 * * *" },
  repository: "acme/app",
  branch: "next",
  plugins: [],
};

test("an import stays off, and keeps its repository and schedule", async () => {
  await openBackends();
  const { id } = await AutomationService.createAutomation(SPEC);
  expect(await AutomationService.getAutomation(id)).toMatchObject({
    enabled: false,
    trigger: { type: "cron", schedule: "0 9 * * *", timezone: "UTC" },
    repositories: [{ url: "acme/app", ref: "next", provider: "github" }],
  });
});

test("an import that can't be turned off is taken back", async () => {
  const { first } = await openBackends();
  await first.control("POST", "answers", { method: "PATCH", path: "/v1/*", status: 500, body: {} });
  await expect(AutomationService.createAutomation(SPEC)).rejects.toMatchObject({ status: 500 });
  expect((await AutomationService.listAutomations()).total).toBe(0);
});

test("all of a script's import goes where it began", async () => {
  const { first, second, switchTo } = await openBackends();
  const archive = await createTarGz([{ name: "main.py", content: "print(1)" }]);
  const script = { entrypoint: "python3 main.py", tarball_base64: bytesToBase64(archive) };
  const importing = AutomationService.createAutomation({ ...SPEC, prompt: null, script });
  switchTo(second);
  const { id } = await importing;
  expect((await AutomationService.listAutomations()).total).toBe(0);
  switchTo(first);
  expect(await AutomationService.fetchTarballBytes(id)).toEqual(archive);
});

test("a backend that is gone has no health, and nothing is sent without one", async () => {
  expect(await AutomationService.checkHealth()).toEqual({ status: "error" });
  await expect(AutomationService.listAutomations()).rejects.toThrow("No backend is configured.");
});

test("a draft is kept as far as it is understood", async () => {
  await openBackends();
  const draft = await AutomationService.createServerDraft({
    endpoint: "/v1",
    draft: { name: "Half" },
    name: "",
  });
  expect(draft).toMatchObject({ endpoint: "/v1", name: null, dispatchable: false });
  expect(draft.validationErrors).not.toBeNull();
  expect((await AutomationService.listServerDrafts()).drafts).toMatchObject([{ id: draft.id }]);
});
