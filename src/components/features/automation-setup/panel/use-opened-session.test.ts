// @vitest-environment jsdom
import { setTimeout as sleep } from "node:timers/promises";
import { act } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { openTestAutomations } from "#/api/automation-service/open-test-automations.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { takeBackLaunch } from "#/hooks/launch/take-back-launch.ts";
import {
  applyAutomationFormUpdate,
  clearAutomationFormSession,
  getAutomationFormSession,
  PENDING_NEW_AUTOMATION_SESSION_ID as PAGE,
} from "#/stores/automation-form-sessions.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { type SetupSubject, useOpenedSession } from "./use-opened-session.ts";

/**
 * Here the shown form always stands under the one id `PAGE`, whatever it is about, so no id has to
 * be kept between the steps.
 */
const getForm = () => getAutomationFormSession(PAGE)?.form;
/**
 * Counts as an edit by the user, which a later merge with the server's version has to respect.
 */
const write = (fields: object) => applyAutomationFormUpdate(PAGE, fields, { source: "user" });

/** Goes to the page as from another one. */
async function open(subject: Partial<SetupSubject>) {
  // Each call mounts the hook anew and unmounts it once the form is in place; the edits outlive it
  // in the store.
  const hook = renderTestHook(() =>
    useOpenedSession(PAGE, { automationId: null, draftId: null, ...subject }),
  );
  await vi.waitFor(() => expect(hook.result.current.isReady).toBe(true));
  hook.unmount();
}

async function createAutomation(name: string) {
  const trigger = { type: "cron", schedule: "0 9 * * *" };
  return AutomationService.createAutomationDraft({ name, prompt: "Sum up", trigger });
}

test("what the user hasn't saved stays, whatever else changes", async () => {
  await openTestAutomations();
  // The tests share the id `PAGE`, so a form left under it could otherwise be taken for the
  // current one.
  clearAutomationFormSession(PAGE);
  const { id: automationId } = await createAutomation("Digest");
  await open({ automationId });
  write({ name: "Mine" });
  // `enabled` is no part of what is checked in the form: both the user's name and the saved prompt
  // have to come through unchanged.
  await AutomationService.updateAutomation(automationId, { enabled: false });
  await open({ automationId });
  expect(getForm()).toMatchObject({ name: "Mine", prompt: "Sum up" });
  // The name now differs on both sides and the user's stays; the prompt differs only on the server
  // and is taken from there.
  await AutomationService.updateAutomation(automationId, { name: "Theirs", prompt: "Sum it up" });
  await open({ automationId });
  expect(getForm()).toMatchObject({ name: "Mine", prompt: "Sum it up" });

  // A test from the list of drafts changes the draft, but nothing of its form.
  const draft = {
    name: "Half",
    prompt: "Sum up",
    trigger: { type: "cron", schedule: "0 9 * * *" },
  };
  const { id: draftId } = await AutomationService.createServerDraft({
    endpoint: "/v1/preset/prompt",
    draft,
  });
  // The page goes from an automation to a draft, so the automation's form is put aside under its
  // own name before the draft's takes the place.
  await open({ draftId });
  write({ prompt: "Not saved" });
  // The draft now has an automation. The reopened session must learn its id without losing the
  // prompt that isn't saved.
  const { automation_id } = await AutomationService.dispatchServerDraft(draftId);
  await open({ draftId });
  expect(getAutomationFormSession(PAGE)).toMatchObject({
    materializedAutomationId: automation_id,
    form: { prompt: "Not saved", name: "Half" },
  });
  // The draft can't be read any more, but the form under `PAGE` is known to be about it, so the
  // failed read leaves it alone.
  await AutomationService.deleteServerDraft(draftId);
  await open({ draftId });
  expect(getForm()).toMatchObject({ prompt: "Not saved", name: "Half" });
});

// The first request is still open when the subject changes. Its signal is aborted, and `open`
// checks that after the read and before it writes to the store.
test("an answer that comes after the user has gone to another automation is dropped", async () => {
  const { first } = await openTestAutomations();
  clearAutomationFormSession(PAGE);
  const left = await createAutomation("Left");
  const late = { method: "GET", path: `/v1/${left.id}`, status: 200, body: left, delay_ms: 200 };
  await first.control("POST", "answers", late);
  const { id: automationId } = await createAutomation("Opened");
  // The hook's callback reads this variable at each render, so a new value and a rerender act like
  // a change of the address.
  let subject: SetupSubject = { automationId: left.id, draftId: null };
  const { result, rerender } = renderTestHook(() => useOpenedSession(PAGE, subject));
  subject = { automationId, draftId: null };
  rerender();
  await vi.waitFor(() => expect(result.current.isReady).toBe(true));
  // The delayed answer takes 200 ms; after 300 it would have overwritten "Opened" under the shared
  // id if it weren't dropped.
  await act(() => sleep(300));
  expect(getForm()).toMatchObject({ name: "Opened" });
});

// There is one place for the shown form, so each change of subject has to put the old form aside
// and fetch the waiting one back.
test("a form that was left for another one is as it was when the user returns", async () => {
  await openTestAutomations();
  clearAutomationFormSession(PAGE);
  await open({});
  write({ prompt: "New" });
  const { id: automationId } = await createAutomation("Digest");
  await open({ automationId });
  write({ prompt: "Changed" });
  // Nothing is asked for by id here, so the form comes back from the place whose name ends in an
  // empty subject.
  await open({});
  expect(getForm()).toMatchObject({ prompt: "New" });
  // The automation is read again, but what was put aside is merged with it, so "Changed" stands
  // and not the saved "Sum up".
  await open({ automationId });
  expect(getForm()).toMatchObject({ name: "Digest", prompt: "Changed" });
});

test("what another tab has saved is there when the user comes back to this one", async () => {
  await openTestAutomations();
  clearAutomationFormSession(PAGE);
  const trigger = { type: "cron", schedule: "0 9 * * *" };
  const content = { endpoint: "/v1/preset/prompt", draft: { prompt: "Old", trigger } } as const;
  const { id: draftId } = await AutomationService.createServerDraft(content);
  const { result } = renderTestHook(() => useOpenedSession(PAGE, { automationId: null, draftId }));
  await vi.waitFor(() => expect(result.current.isReady).toBe(true));
  // The edit leaves the prompt alone; only the schedule fields are the user's from here on.
  write({ frequency: "daily", time: "06:15" });
  // Changes prompt and schedule at once, as another tab would. The form has to take the first and
  // keep its own 06:15 instead of 10 o'clock.
  await AutomationService.updateServerDraft(draftId, {
    ...content,
    draft: { prompt: "New", trigger: { ...trigger, schedule: "0 10 * * *" } },
  });
  // Makes the mounted hook read the draft again without a new subject or a remount.
  window.dispatchEvent(new Event("focus"));
  await vi.waitFor(() => expect(getForm()).toMatchObject({ prompt: "New" }));
  expect(getForm()).toMatchObject({ frequency: "daily", time: "06:15" });
});

test("a form comes back as it was when the conversation about it can't be started", async () => {
  await openTestAutomations();
  clearAutomationFormSession(PAGE);
  const { id: automationId } = await createAutomation("Digest");
  await open({ automationId });
  write({ name: "Mine" });
  const { begin } = useConversationLaunchStore.getState();
  // Takes the session as it is now, so it has to come after the edit and before the form is
  // cleared.
  const launchId = begin({
    backendId: "first",
    orgId: null,
    message: "Help",
    automationSetupDraft: getAutomationFormSession(PAGE) ?? undefined,
    request: { query: "Help" },
  });
  // Empties the page, so that "Mine" can come back only from the draft that the launch carries and
  // not from a leftover form.
  clearAutomationFormSession(PAGE);
  const launch = useConversationLaunchStore.getState().launches[launchId];
  const path = launch && (await takeBackLaunch(launch));
  // Opens the automation named in the returned path; the base merely lets the relative path be
  // parsed.
  await open({ automationId: new URL(path ?? "", "http://page").searchParams.get("automationId") });
  expect(getForm()).toMatchObject({ name: "Mine" });
});
