/*
 * Runs the service against the test backends that openTestAutomations provides, covering imports,
 * health and drafts. The import tests look at what is left on the backend afterwards, not just at
 * the returned value. Two of them depend on order: a failure is set up before the import, and the
 * active backend is switched while an import is under way.
 */
import { expect, test } from "vitest";
import type { AutomationImportSpec } from "#/types/automation.ts";
import { createTarGz } from "#/utils/automations/create-tar-gz.ts";
import { bytesToBase64 } from "#/utils/data/base64.ts";
import { AutomationService } from "./automation-service.api.ts";
import { openTestAutomations } from "./open-test-automations.ts";

/**
 * Has the trigger type "schedule" and no time zone, so the import has to supply "cron" and "UTC".
 */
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
  await openTestAutomations();
  const { id } = await AutomationService.createAutomation(SPEC);
  // SPEC asks for enabled: true, and the result is still off. The provider is filled in because
  // "acme/app" is not a full address.
  expect(await AutomationService.getAutomation(id)).toMatchObject({
    enabled: false,
    trigger: { type: "cron", schedule: "0 9 * * *", timezone: "UTC" },
    repositories: [{ url: "acme/app", ref: "next", provider: "github" }],
  });
});

test("an import that can't be turned off is taken back", async () => {
  const { first } = await openTestAutomations();
  // Makes each PATCH under /v1 fail, so creating works and turning off does not. DELETE is
  // untouched, which lets the clean-up succeed.
  await first.control("POST", "answers", { method: "PATCH", path: "/v1/*", status: 500, body: {} });
  // The error of the PATCH comes through, not an AggregateError, since the clean-up worked.
  await expect(AutomationService.createAutomation(SPEC)).rejects.toMatchObject({ status: 500 });
  expect((await AutomationService.listAutomations()).total).toBe(0);
});

test("all of a script's import goes where it began", async () => {
  const { first, second } = await openTestAutomations();
  const archive = await createTarGz([{ name: "main.py", content: "print(1)" }]);
  const script = { entrypoint: "python3 main.py", tarball_base64: bytesToBase64(archive) };
  // Deliberately not awaited: the second backend has to be opened while the import is still
  // running.
  const importing = AutomationService.createAutomation({ ...SPEC, prompt: null, script });
  second.open();
  const { id } = await importing;
  // The second backend is active now, and its total of 0 shows that the automation was not created
  // there.
  expect((await AutomationService.listAutomations()).total).toBe(0);
  first.open();
  expect(await AutomationService.fetchTarballBytes(id)).toEqual(archive);
});

test("a backend that is gone has no health, and nothing is sent without one", async () => {
  // No test backend is opened here. The health check turns the error into a status, while the list
  // call lets it through.
  expect(await AutomationService.checkHealth()).toEqual({ status: "error" });
  await expect(AutomationService.listAutomations()).rejects.toThrow("No backend is configured.");
});

test("a draft is kept as far as it is understood", async () => {
  await openTestAutomations();
  const draft = await AutomationService.createServerDraft({
    endpoint: "/v1",
    draft: { name: "Half" },
    name: "",
  });
  // The empty name was left out of the request and is read back as null.
  expect(draft).toMatchObject({ endpoint: "/v1", name: null, dispatchable: false });
  expect(draft.validationErrors).not.toBeNull();
  expect((await AutomationService.listServerDrafts()).drafts).toMatchObject([{ id: draft.id }]);
});
