// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { SettingsClient } from "@velquin/agent-server-client";
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { type ComponentProps } from "react";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { SecretForm } from "./secret-form.tsx";

// Unmounts the form of each test, so that the lookups by test id in the next one don't find two.
afterEach(cleanup);

/**
 * Matches the request that lists the secrets. The delayed save below uses the same path with
 * another method.
 */
const READ = { method: "GET", path: "/api/settings/secrets" };
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/** A page whose own list of secrets stays empty, since the first answer is a refusal. */
async function openForm(props: Partial<ComponentProps<typeof SecretForm>>) {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  // Both entries lead to the same server and differ only in id, so a test can change the active
  // backend without starting a second server.
  setRegisteredBackends(() => [backend, { ...backend, id: "other" }]);
  setActiveBackendSelection(null);
  const settings = new SettingsClient(backend);
  await settings.upsertSecret({ name: "TAKEN", value: "first", description: "The first" });
  await settings.upsertSecret({ name: "MINE", value: "second" });
  // Used up by one read: the form's first request for the list is refused, while later ones get
  // the stored secrets.
  await setFaults({ ...READ, status: 403, times: 1 });
  vi.spyOn(console, "error").mockImplementationOnce(() => {});

  // Keeps the callbacks in the order they came, so a save that works reads as the secret followed
  // by "closed".
  const calls: unknown[] = [];
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <SecretForm
          mode="add"
          selectedSecret={null}
          onCancel={() => calls.push("closed")}
          onSaved={(secret) => calls.push(secret)}
          {...props}
        />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled());
  const user = userEvent.setup();
  const submit = screen.getByTestId("submit-button");
  return {
    settings,
    setFaults,
    getRequests,
    calls,
    user,
    submit,
    // The keys are the first part of the test ids: "value" fills "value-input". Each field is
    // cleared first, since typing adds to what is there, and an empty text just leaves it cleared.
    fill: async (fields: Record<string, string>) => {
      for (const [field, text] of Object.entries(fields)) {
        const input = screen.getByTestId(`${field}-input`);
        await user.clear(input);
        if (text) await user.type(input, text);
      }
    },
  };
}

test("a new secret never takes the place of another, whatever the page knows", async () => {
  const { settings, calls, user, submit, fill } = await openForm({});
  await fill({ name: "TAKEN", value: "new" });
  await user.click(submit);
  await screen.findByText(I18nKey.SECRETS$SECRET_ALREADY_EXISTS);
  // The form couldn't know the name from its list, so the refusal came with the save itself. The
  // old value is still there and neither callback ran.
  expect(await settings.getSecret("TAKEN")).toBe("first");
  expect(calls).toEqual([]);

  // The same form goes on after the refusal, and the spaces around the value are trimmed before it
  // is stored.
  await fill({ name: "FREE", value: " new " });
  await user.click(submit);
  await vi.waitFor(() => expect(calls).toEqual([{ name: "FREE" }, "closed"]));
  expect(await settings.getSecret("FREE")).toBe("new");
});

test("nothing follows a save when the user has gone to another backend meanwhile", async () => {
  const { setFaults, getRequests, calls, user, submit, fill } = await openForm({});
  await fill({ name: "FREE", value: "new" });
  // Holds the save open for 300 ms, so that the backend can change while it is still running.
  await setFaults({ method: "PUT", path: READ.path, delay_ms: 300 });
  // Marks where the form's own requests begin; otherwise the PUTs that stored the two secrets at
  // the start could pass for its save.
  const before = (await getRequests()).length;
  await user.click(submit);
  await vi.waitFor(async () => {
    const sent = (await getRequests()).slice(before);
    expect(sent.map(({ method }) => method)).toContain("PUT");
  });
  act(() => setActiveBackendSelection({ backendId: "other", orgId: null }));
  // The button is no longer busy once the save has ended, so an empty list of calls after this
  // means that no callback ran, not that it is still to come.
  await vi.waitFor(() => expect(submit.ariaBusy).toBe("false"));
  expect(calls).toEqual([]);
});

test("the secret that was asked for is replaced once the button has told so", async () => {
  const { settings, calls, user, submit, fill } = await openForm({
    defaultName: "TAKEN",
    allowReplaceDefaultName: true,
  });
  await fill({ value: "new" });
  expect(submit.textContent).toBe(I18nKey.SECRETS$ADD_SECRET);
  // The form's list is still empty, so this click asks for no replacement and the stored value
  // stays. When the list has the name, the label changes, and only the second click replaces the
  // value.
  await user.click(submit);
  await vi.waitFor(() => expect(submit.textContent).toBe(I18nKey.SECRETS$EDIT_SECRET));
  expect(await settings.getSecret("TAKEN")).toBe("first");
  await user.click(submit);
  await vi.waitFor(() => expect(calls).toEqual([{ name: "TAKEN" }, "closed"]));
  expect(await settings.getSecret("TAKEN")).toBe("new");
});

test("a renamed secret keeps its value, and can't take another's name", async () => {
  const { settings, user, submit, fill } = await openForm({ mode: "edit", selectedSecret: "MINE" });
  // A value of spaces counts as blank, and with the name and description untouched there is no
  // change to save.
  await fill({ value: "  " });
  expect(submit).toHaveProperty("disabled", true);
  await fill({ name: "TAKEN" });
  await user.click(submit);
  await screen.findByText(I18nKey.SECRETS$SECRET_ALREADY_EXISTS);
  await fill({ name: "OURS" });
  await user.click(submit);
  await vi.waitFor(async () => {
    const { secrets } = await settings.listSecrets();
    expect(secrets.map(({ name }) => name).toSorted()).toEqual(["OURS", "TAKEN"]);
  });
  // The value field was blank at the rename, so the stored value moved along with the new name.
  expect(await settings.getSecret("OURS")).toBe("second");
});

test("a name is one that a shell takes for a variable's", async () => {
  const { submit, fill } = await openForm({});
  await fill({ value: "x" });
  // One letter and 21 times three characters make 64, the longest name that is accepted.
  const longest = `a${"_1Z".repeat(21)}`;
  for (const name of ["a", longest]) {
    await fill({ name });
    expect(submit).toHaveProperty("disabled", false);
  }
  // In turn: 65 characters, a leading underscore, a hyphen and a trailing space. The last fails
  // because the name is checked before it is trimmed.
  for (const name of [`${longest}b`, "_a", "a-b", "a "]) {
    await fill({ name });
    expect(submit).toHaveProperty("disabled", true);
  }
});
