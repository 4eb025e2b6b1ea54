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
  discardAutomationForm,
  getAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { type OpenedForm, type SetupSubject, useOpenedForm } from "./use-opened-form.ts";

/** The form that the page shows. */
let shownId = "";
/**
 * Looks up the store at each call, so an assertion that is tried again sees later changes.
 */
const getForm = () => getAutomationFormSession(shownId)?.form;
/**
 * Writes as the user into the form that was opened last, so a form has to be opened first.
 */
const write = (fields: object) => applyAutomationFormUpdate(shownId, fields, { source: "user" });

/**
 * Waits until the hook gives an id and keeps it in `shownId`, which `getForm` and `write` depend
 * on. An error leaves the id at null, so the wait then fails.
 */
async function waitForForm({ result }: { result: { current: OpenedForm } }) {
  await vi.waitFor(() => expect(result.current.formId).not.toBeNull());
  shownId = result.current.formId ?? "";
}

/** Goes to the page as from another one. */
async function open(subject: Partial<SetupSubject>) {
  // Null for the conversation makes this the page's form. After the unmount only the store holds
  // the edits, so the next opening has to find them there.
  const hook = renderTestHook(() =>
    useOpenedForm(null, { automationId: null, draftId: null, ...subject }),
  );
  await waitForForm(hook);
  hook.unmount();
}

/**
 * The prompt is the same for each automation, so a test that expects "Sum up" expects the value as
 * it was first saved.
 */
async function createAutomation(name: string) {
  const trigger = { type: "cron", schedule: "0 9 * * *" };
  return AutomationService.createAutomationDraft({ name, prompt: "Sum up", trigger });
}

// Goes through a reopened form in turn: the server changes something outside the form, then fields
// in it, then a draft is dispatched, and at last deleted.
test("what the user hasn't saved stays, whatever else changes", async () => {
  await openTestAutomations();
  const { id: automationId } = await createAutomation("Digest");
  await open({ automationId });
  write({ name: "Mine" });
  await AutomationService.updateAutomation(automationId, { enabled: false });
  await open({ automationId });
  expect(getForm()).toMatchObject({ name: "Mine", prompt: "Sum up" });
  // Both sides have changed the name, but only the server the prompt. The merge keeps "Mine" over
  // "Theirs" and takes "Sum it up", as the user never touched that field.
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
  await open({ draftId });
  write({ prompt: "Not saved" });
  // Dispatching gives the draft an automation. Its id has to reach the session although the
  // unsaved prompt stays, so the new id is patched in and the form isn't replaced.
  const { automation_id } = await AutomationService.dispatchServerDraft(draftId);
  await open({ draftId });
  expect(getAutomationFormSession(shownId)).toMatchObject({
    materializedAutomationId: automation_id,
    form: { prompt: "Not saved", name: "Half" },
  });
  // Reading the draft fails from here on. Since this tab remembers the form, that is no error, and
  // the form stays as it is.
  await AutomationService.deleteServerDraft(draftId);
  await open({ draftId });
  expect(getForm()).toMatchObject({ prompt: "Not saved", name: "Half" });
});

test("no form is there before the right one, and none for an automation that is gone", async () => {
  const { first } = await openTestAutomations();
  const { id: automationId } = await createAutomation("Opened");
  const left = await createAutomation("Left");
  // Holds back the answer for "Left" by 200 ms, long enough to go on to another automation before
  // it comes.
  const late = { method: "GET", path: `/v1/${left.id}`, status: 200, body: left, delay_ms: 200 };
  await first.control("POST", "answers", late);
  let subject: SetupSubject = { automationId, draftId: null };
  const hook = renderTestHook(() => useOpenedForm(null, subject));
  // Changes the subject under the mounted hook and returns the id of that very render, so a form
  // of the previous subject that is still shown would be caught.
  const go = (id: string) => {
    subject = { automationId: id, draftId: null };
    hook.rerender();
    return hook.result.current.formId;
  };
  await waitForForm(hook);
  expect(go(left.id)).toBeNull();
  go(automationId);
  await waitForForm(hook);
  // 300 ms outlasts the delay of 200, so the answer for "Left" would have come by now if it could
  // still change the form.
  await act(() => sleep(300));
  expect(getForm()).toMatchObject({ name: "Opened" });

  const { id: deletedId } = await createAutomation("Deleted");
  // Opened once so that this tab remembers it. For a deleted automation even a remembered form
  // must not be shown, unlike for a deleted draft.
  await open({ automationId: deletedId });
  await AutomationService.deleteAutomation(deletedId);
  expect(go(deletedId)).toBeNull();
  await vi.waitFor(() => expect(hook.result.current.error).not.toBeNull());
  expect(hook.result.current.formId).toBeNull();
});

// Something new and an automation each have a form of their own, and going from one to the other
// leaves both with their edits.
test("a form that was left for another one is as it was when the user returns", async () => {
  await openTestAutomations();
  await open({});
  write({ prompt: "New" });
  const { id: automationId } = await createAutomation("Digest");
  await open({ automationId });
  write({ prompt: "Changed" });
  await open({});
  expect(getForm()).toMatchObject({ prompt: "New" });
  await open({ automationId });
  expect(getForm()).toMatchObject({ name: "Digest", prompt: "Changed" });
  // Once the form is discarded there is nothing to merge, so the prompt goes back from "Changed"
  // to the server's "Sum up".
  discardAutomationForm(shownId);
  await open({ automationId });
  expect(getForm()).toMatchObject({ name: "Digest", prompt: "Sum up" });
});

test("what another tab has saved is there when the user comes back to this one", async () => {
  await openTestAutomations();
  const trigger = { type: "cron", schedule: "0 9 * * *" };
  const content = { endpoint: "/v1/preset/prompt", draft: { prompt: "Old", trigger } } as const;
  const { id: draftId } = await AutomationService.createServerDraft(content);
  await waitForForm(renderTestHook(() => useOpenedForm(null, { automationId: null, draftId })));
  // Touches the schedule only, so the prompt is free to follow the server.
  write({ frequency: "daily", time: "06:15" });
  // Stands for the other tab: it saves a new prompt and moves the schedule from 9 to 10 o'clock.
  // The user's 06:15 wins over the latter.
  await AutomationService.updateServerDraft(draftId, {
    ...content,
    draft: { prompt: "New", trigger: { ...trigger, schedule: "0 10 * * *" } },
  });
  // The hook is still mounted and listens for this event to read the draft again; its `staleTime`
  // is infinite, so time alone wouldn't do it.
  window.dispatchEvent(new Event("focus"));
  await vi.waitFor(() => expect(getForm()).toMatchObject({ prompt: "New" }));
  expect(getForm()).toMatchObject({ frequency: "daily", time: "06:15" });
});

test("a form comes back as it was when the conversation about it can't be started", async () => {
  await openTestAutomations();
  const { id: automationId } = await createAutomation("Digest");
  await open({ automationId });
  write({ name: "Mine" });
  const { begin } = useConversationLaunchStore.getState();
  // The launch carries the session with it, unsaved name included.
  const launchId = begin({
    backendId: "first",
    orgId: null,
    message: "Help",
    automationSetupDraft: getAutomationFormSession(shownId) ?? undefined,
    request: { query: "Help" },
  });
  const launch = useConversationLaunchStore.getState().launches[launchId];
  const path = launch && (await takeBackLaunch(launch));
  // The path that comes back names the automation to open. The base is there only because `URL`
  // can't parse a relative path alone. Without a path the id is null and a new form opens, which
  // fails the check of the name.
  await open({ automationId: new URL(path ?? "", "http://page").searchParams.get("automationId") });
  expect(getForm()).toMatchObject({ name: "Mine" });
});
