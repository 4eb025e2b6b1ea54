/*
 * Runs the automation form through its whole course: sessions written by user and agent, forms
 * loaded from a saved automation or draft, and the helpers that turn form values into schedules,
 * names and event triggers. The session tests share one id and go through the store, so that
 * normalizing, field metadata and locks all take part. The later ones are mostly tables over pure
 * functions, with the current time passed in where it matters.
 */
import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { beforeEach, expect, test } from "vitest";
import {
  applyAutomationFormUpdate,
  getAutomationFormSession,
  setAutomationFormSession,
} from "./automation-form-sessions.ts";
import type { Automation, AutomationDraft } from "#/types/automation.ts";
import { automationToSetupFormState } from "#/utils/automation-setup/automation-to-form.ts";
import { draftToFormSession } from "#/utils/automation-setup/draft-to-form.ts";
import {
  buildEventTrigger,
  buildSampleEventPayload,
  parseEventPayload,
} from "#/utils/automation-setup/event-trigger.ts";
import type { AutomationFormValues } from "#/utils/automation-setup/form-fields.ts";
import { normalizeAutomationFormSession } from "#/utils/automation-setup/form-session.ts";
import {
  buildSetupFormValues,
  deriveAutomationName,
} from "#/utils/automation-setup/form-values.ts";
import {
  isWithinYear,
  nextHourDateTime,
  scheduleToCron,
} from "#/utils/automation-setup/schedule-to-cron.ts";
import { buildAutomationSetupContext } from "#/utils/automation-setup/setup-context.ts";

const ID = "conversation";
/**
 * Lies between the creation of the automation below, on 1 January, and its last change, on 3
 * January. The test of a loaded automation depends on that order.
 */
const agent = { source: "agent", updatedAt: "2026-01-02T00:00:00Z" } as const;
const getForm = () => getAutomationFormSession(ID)?.form;

// Sessions live in a map of the module, which outlasts a test. Writing the whole session anew also
// drops the edit marks and call ids that the test before has left.
beforeEach(() => setAutomationFormSession(ID, EMPTY_AUTOMATION_FORM_SESSION));

test("an agent fills what the user has not edited, and each of its calls counts once", () => {
  // Emptying a field is an edit too: it marks the name as the user's, which is why the agent's
  // name is skipped below although nothing stands there.
  applyAutomationFormUpdate(ID, { name: "" }, { source: "user" });
  const call = { ...agent, eventId: "e1" };
  // An unknown kind is dropped when the patch is normalized, before the fields are gone through,
  // so it turns up neither as applied nor as skipped.
  const patch = { name: "Agent's", prompt: "Do it", kind: "odd" };
  expect(applyAutomationFormUpdate(ID, patch, call)).toEqual({
    applied: ["prompt"],
    skipped: ["name"],
    duplicate: false,
  });
  applyAutomationFormUpdate(ID, { prompt: "Mine" }, { source: "user" });
  // The known event id ends the update before a field is looked at. The result is a duplicate, and
  // "Mine" stays.
  expect(applyAutomationFormUpdate(ID, patch, call).duplicate).toBe(true);
  // Without an event id this call can't be taken for the earlier one, and the flag lets it past
  // the user's mark on the name.
  applyAutomationFormUpdate(ID, { name: "Asked for" }, { ...agent, overwriteUserEdits: true });
  expect(getForm()).toMatchObject({ name: "Asked for", prompt: "Mine" });
  // Without a session there is nothing to write to: the result is empty, and no session comes into
  // being.
  expect(applyAutomationFormUpdate("nobody", patch, agent).applied).toEqual([]);
});

test("the first plugin has fields of its own, and the others stay", () => {
  const rows = [
    { source: "a", ref: "1" },
    { source: "b", ref: "" },
  ];
  // The field of its own wins over the first row, "x" over "a". No ref is given beside it, so the
  // row keeps its "1".
  const form = { pluginList: JSON.stringify(rows), pluginSource: "x" };
  setAutomationFormSession(ID, { ...EMPTY_AUTOMATION_FORM_SESSION, form });
  expect(getAutomationFormSession(ID)).toMatchObject({ plugins: ["x", "b"] });
  expect(JSON.parse(getForm()?.pluginList ?? "")).toEqual([{ source: "x", ref: "1" }, rows[1]]);
  // The other way round: with no form given, the first of the plugins fills the fields, and its
  // ref is empty.
  const kept = normalizeAutomationFormSession({ prompt: "", kind: "prompt", plugins: ["c", "d"] });
  expect(kept.form).toMatchObject({ pluginSource: "c", pluginRef: "" });
});

const automation: Automation = {
  id: "a1",
  name: "Digest",
  enabled: true,
  prompt: "Sum up",
  created_at: "2026-01-01T00:00:00Z",
  updated_at: "2026-01-03T00:00:00Z",
  trigger: { type: "cron", schedule: "30 8 * * 5" },
  repositories: [{ url: "acme/app" }, { url: "acme/web" }],
};

test("what a loaded automation says is newer than what an agent has written before", () => {
  // The schedule "30 8 * * 5" has to be read back as weekly, 08:30, weekday 5, and the two
  // repositories as one text joined by commas.
  setAutomationFormSession(ID, automationToSetupFormState(automation));
  const form = {
    frequency: "weekly",
    time: "08:30",
    weekday: "5",
    repository: "acme/app, acme/web",
  };
  expect(getForm()).toMatchObject(form);
  // Written on 2 January, while the automation was saved on the 3rd. The whole call is refused as
  // a duplicate, even for fields that nobody has edited.
  const old = applyAutomationFormUpdate(ID, { time: "07:00", timezone: "UTC" }, agent);
  expect(old).toMatchObject({ applied: [], duplicate: true });
  // Has no zone, yet is later than the save on 3 January in whichever zone it is read.
  const fresh = { ...agent, updatedAt: "2026-01-04T00:00:00" };
  // No change of an automation carries a script or repositories like these.
  const fields = { time: "07:00", kind: "custom", customCode: "x", repository: "acme/api" };
  expect(applyAutomationFormUpdate(ID, fields, fresh).applied).toEqual(["time"]);
  const context = buildAutomationSetupContext(automationToSetupFormState(automation));
  expect(context).toContain('"automationId":"a1"');
});

test("a plugin's automation is fixed but for its configuration and trigger", () => {
  const plugin_spec = { plugin: { source: "p" }, config: { a: 1 } };
  setAutomationFormSession(ID, automationToSetupFormState({ ...automation, plugin_spec }));
  // Locks hold for the user as well: the source only decides about edit marks, not about a locked
  // field.
  const result = applyAutomationFormUpdate(ID, { prompt: "x", name: "y" }, { source: "user" });
  expect(result).toMatchObject({ applied: ["name"], skipped: ["prompt"] });
  expect(getForm()).toMatchObject({ kind: "custom", pluginConfig: '{\n  "a": 1\n}' });
});

test("a saved draft comes back as it was, with the bundle that it has", () => {
  // The outer name is null, so the form's name must come from the inner draft. The list of events
  // becomes one text, "push, tag", and the timeout of 60 a text that also makes its field show.
  const draft: AutomationDraft = {
    id: "d1",
    endpoint: "/v1",
    name: null,
    draft: {
      name: "Script",
      tarball_path: "vq-internal://uploads/x",
      trigger: { type: "event", source: "ci", on: ["push", "tag"], filter: "a" },
      timeout: 60,
    },
    validationErrors: null,
    dispatchable: true,
    sourceAutomationId: null,
    materializedAutomationId: "m1",
    lastTestRunId: null,
    createdAt: "",
    updatedAt: "2026-01-01T00:00:00Z",
  };
  expect(draftToFormSession(draft)).toMatchObject({
    kind: "custom",
    serverDraftId: "d1",
    materializedAutomationId: "m1",
    existingCustomTarballPath: "vq-internal://uploads/x",
    form: {
      name: "Script",
      eventSource: "ci",
      eventKey: "push, tag",
      showTimeout: true,
      timeoutSeconds: "60",
    },
  });
});

// Numbers lose their leading zero: 09:05 gives "5 9". A single date keeps only day and month, as
// cron has no year. Times that can't be read or are out of range, such as 24:00, fall back to nine
// o'clock daily, and the unknown weekday 7 to Monday; hourly doesn't look at the time.
test.each<[Partial<AutomationFormValues>, string]>([
  [{ frequency: "daily", time: "09:05" }, "5 9 * * *"],
  [{ frequency: "weekdays", time: "17:30" }, "30 17 * * 1-5"],
  [{ frequency: "weekly", time: "08:15", weekday: "0" }, "15 8 * * 0"],
  [{ frequency: "weekly", time: "08:15", weekday: "7" }, "15 8 * * 1"],
  [{ frequency: "hourly", time: "odd" }, "0 * * * *"],
  [{ frequency: "once", scheduleDateTime: "2025-03-04T07:05" }, "5 7 4 3 *"],
  [{ frequency: "once", scheduleDateTime: "tomorrow" }, "0 9 * * *"],
  [{ frequency: "once", scheduleDateTime: "2025-03-04T25:00" }, "0 9 * * *"],
  [{ frequency: "custom", customSchedule: "" }, "0 9 * * *"],
  [{ frequency: "daily", time: "9am" }, "0 9 * * *"],
  [{ frequency: "daily", time: "24:00" }, "0 9 * * *"],
  [{ frequency: "daily", time: "9" }, "0 9 * * *"],
])("%j is the schedule %s", (values, cron) => {
  // Fills in the remaining fields, so that a row names only those that its schedule is about.
  const defaults = buildSetupFormValues(EMPTY_AUTOMATION_FORM_SESSION);
  expect(scheduleToCron({ ...defaults, ...values })).toBe(cron);
});

// Hours are rounded up on the local clock. Katmandu is 5:45 ahead, so 17:30 UTC is 23:15 there and
// the next full hour begins the new year; rounding in UTC would give 23:45.
test.each([
  ["Asia/Katmandu", "2026-12-31T17:30:00Z", "2027-01-01T00:00"],
  ["Europe/Berlin", "2026-12-31T17:30:00Z", "2026-12-31T19:00"],
  // An hour is left out there.
  ["America/Los_Angeles", "2026-03-08T09:30:00Z", "2026-03-08T03:00"],
])("the next hour in %s after %s is %s", (zone, now, next) => {
  expect(nextHourDateTime(zone, Date.parse(now))).toBe(next);
});

// Now is 16:00:30 in Berlin. 16:00 there has passed by half a minute, while in Los Angeles it is
// still to come. A year on, 16:00 is half a minute inside the limit and 16:01 half a minute beyond
// it.
test.each([
  ["2026-07-03T16:00", "America/Los_Angeles", true],
  ["2026-07-03T16:00", "Europe/Berlin", false],
  ["2026-07-03T17:00", "Europe/Berlin", true],
  ["2027-07-03T16:00", "Europe/Berlin", true],
  ["2027-07-03T16:01", "Europe/Berlin", false],
])("at 4 pm in Berlin, %s in %s can still be reached: %s", (dateTime, zone, isReachable) => {
  expect(isWithinYear(dateTime, zone, Date.parse("2026-07-03T14:00:30Z"))).toBe(isReachable);
});

// The opening "Create an automation that" is left out, and the name ends after four words. A
// prompt without words stands for itself; only an empty one gets the general name.
test.each([
  [
    "Create an automation that reviews every new pull request. Then comment.",
    "Reviews Every New Pull",
  ],
  ["Summarise open issues weekly", "Summarise Open Issues Weekly"],
  ["!!!", "!!!"],
  ["", "New Automation"],
])("%j is named %s", (prompt, name) => {
  expect(deriveAutomationName(prompt)).toBe(name);
});

test("an event trigger keeps what the form doesn't show, and can be tried with a payload", () => {
  const kept = { destination: "continue_conversation" };
  // Events are trimmed and named once, in the order of their first mention. The blank filter is
  // left out.
  expect(buildEventTrigger("github", " push, pull_request ,push", " ", kept)).toEqual({
    type: "event",
    source: "github",
    on: ["push", "pull_request"],
    ...kept,
  });
  // A single event is given as plain text, not as a list of one.
  expect(buildEventTrigger("ci", "push", "a").on).toBe("push");
  const payload = parseEventPayload(buildSampleEventPayload("jira_dc", "jira:issue_created"));
  expect(payload).toMatchObject({ webhookEvent: "jira:issue_created" });
  // "[]" is valid JSON, but a payload has to be an object, so it is refused just like broken or
  // empty text.
  expect(["[]", "x", ""].map(parseEventPayload)).toEqual([null, null, null]);
});
