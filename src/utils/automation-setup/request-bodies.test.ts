import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { expect, test } from "vitest";
import type { Automation } from "#/types/automation.ts";
import { getBrowserTimeZone } from "#/utils/browser/get-browser-time-zone.ts";
import { automationToSetupFormState } from "./automation-to-form.ts";
import type { AutomationFormValues } from "./form-fields.ts";
import { buildSetupFormValues } from "./form-values.ts";
import {
  buildCustomBody,
  buildPresetBody,
  buildUpdateBody,
  type SetupRequestContext,
} from "./request-bodies.ts";

const DEFAULTS = buildSetupFormValues(EMPTY_AUTOMATION_FORM_SESSION);

const withValues = (
  values: Partial<AutomationFormValues>,
  others: Partial<SetupRequestContext> = {},
): SetupRequestContext => ({
  values: { ...DEFAULTS, ...values },
  agentProfilesOffered: true,
  showRunAs: false,
  showFactorySelect: false,
  showVisibility: false,
  providerBases: {},
  repositoryProviders: ["github"],
  repositoryEditable: true,
  existingRepositories: [],
  ...others,
});

test("a new automation says only what the form has", () => {
  const plugins = [
    { source: " github:a/b ", ref: " " },
    { source: "", ref: "main" },
  ];
  const context = withValues({
    name: " ",
    prompt: " Sum up the day. ",
    repository: "acme/app\nacme/web, acme/app",
    pluginList: JSON.stringify(plugins),
    agentProfileId: "p1",
    model: "fast",
    showTimeout: true,
    timeoutSeconds: "0",
    runAsUserId: "s1",
    visibility: "private",
  });
  expect(buildPresetBody(context, true)).toEqual({
    name: "Sum Up The Day",
    prompt: "Sum up the day.",
    trigger: { type: "cron", schedule: "0 9 * * *", timezone: getBrowserTimeZone() },
    enabled: true,
    repos: [
      { url: "acme/app", provider: "github" },
      { url: "acme/web", provider: "github" },
    ],
    plugins: [{ source: "github:a/b" }],
    agent_profile_id: "p1",
  });
  const shown = withValues(context.values, { showRunAs: true, showVisibility: true });
  expect(buildCustomBody(shown, "path", false)).toMatchObject({
    tarball_path: "path",
    entrypoint: "python3 main.py",
    run_as_user_id: "s1",
    visibility: "private",
  });
});

test.each([
  ["2027-03-04T15:30:00", "30 15 4 3 *"],
  ["2027-03-04 15:30", "30 15 4 3 *"],
  ["tomorrow", /^0 \d+ \d+ \d+ \*$/],
])("what is to run once, at %j, never runs daily", (scheduleDateTime, schedule) => {
  const { trigger } = buildPresetBody(withValues({ frequency: "once", scheduleDateTime }), true);
  expect(trigger).toMatchObject({ schedule: expect.stringMatching(schedule) });
});

const automation: Automation = {
  id: "a1",
  name: "Digest",
  enabled: true,
  prompt: "Sum up",
  created_at: "2026-01-01T00:00:00Z",
  trigger: { type: "cron", schedule: "0 8 * * *" },
  repositories: [{ url: "acme/app", ref: "next" }],
};

test("an automation that waited for events gets the time zone that the form shows", () => {
  const trigger = { type: "event", source: "github", on: "push" } as const;
  const session = automationToSetupFormState({ ...automation, trigger });
  const values = { ...buildSetupFormValues(session), triggerKind: "cron" } as const;
  expect(buildUpdateBody(withValues(values)).trigger).toEqual({
    type: "cron",
    schedule: "0 9 * * *",
    timezone: getBrowserTimeZone(),
  });
});

test("a changed name leaves the schedule where it was, which without a time zone is in UTC", () => {
  const session = automationToSetupFormState(automation);
  const values = { ...buildSetupFormValues(session), name: "Morning digest" };
  const context = withValues(values, {
    existingRepositories: session.existingRepositories ?? [],
  });
  const body = buildUpdateBody(context);
  expect(body).toMatchObject({ name: "Morning digest", model: null, timeout: null });
  expect(body.trigger).toEqual({ type: "cron", schedule: "0 8 * * *", timezone: "UTC" });
  expect(body).not.toHaveProperty("repos");
  const more = { ...values, repository: "acme/app, acme/web" };
  expect(buildUpdateBody({ ...context, values: more })).toMatchObject({
    repos: [
      { url: "acme/app", ref: "next" },
      { url: "acme/web", provider: "github" },
    ],
  });
});
