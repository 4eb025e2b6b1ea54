// @vitest-environment jsdom
import { cleanup, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import {
  getRegisteredBackends,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { BackendForm } from "./backend-form.tsx";

/**
 * Under the form's default test id root for edit mode, "submit" becomes edit-backend-submit.
 * getByTestId throws if nothing matches, so a missing field fails the test at once.
 */
const field = (name: string) => screen.getByTestId<HTMLInputElement>(`edit-backend-${name}`);
const save = () => userEvent.click(field("submit"));
/**
 * The message arrives after an asynchronous connection test, so the assertion is repeated until it
 * holds or the wait times out.
 */
const showsError = (text: string | RegExp) =>
  vi.waitFor(() => expect(field("error").textContent).toMatch(text));

/**
 * Typing adds to what a field already holds, so the field has to be emptied first.
 */
async function retype(name: string, text: string) {
  await userEvent.clear(field(name));
  await userEvent.type(field(name), text);
}

/** The form of an agent server that is registered, and knows it by another name. */
async function openForm() {
  const server = await openTestAgentServer();
  const { backend } = server;
  // Makes this backend the whole registry, so a later comparison with [backend] shows both that
  // nothing was changed and that nothing was added.
  setRegisteredBackends(() => [backend]);
  const onSubmitted = vi.fn<() => void>();
  renderTestElement(<BackendForm mode="edit" backend={backend} onSubmitted={onSubmitted} />);
  // What the form asks by itself is over, and the next questions are those of the test.
  await vi.waitFor(() => {
    expect(field("version")).toBeTruthy();
    expect(field("status-label").textContent).toBe("ONBOARDING$BACKEND_STATUS_CONNECTED");
  }, 6000);
  // The unsaved name is the marker: it turns up in the registry if, and only if, a save went
  // through.
  await retype("name", "Renamed");
  return { ...server, onSubmitted };
}

test("a backend is only stored once it has passed its test", async () => {
  const { backend, setInfo, onSubmitted } = await openForm();
  await retype("api-key", "wrong");
  await save();
  await showsError(/\nInvalid API key$/);
  await retype("api-key", backend.apiKey);
  expect(screen.queryByTestId("edit-backend-error")).toBeNull();

  // The key is right again by now, so it is the version that has to stop this save.
  await setInfo({ version: "1.0.0" });
  await save();
  await showsError(/requires agent-server .* running 1\.0\.0/);

  await retype("host", "localhost:9");
  await save();
  await showsError(/\nfetch failed$/);
  expect(getRegisteredBackends()).toEqual([backend]);

  await setInfo({ version: "1.99.0" });
  // The trailing slash must not reach the registry: the expected entry has the host without it,
  // along with the original key.
  await retype("host", `${backend.host}/`);
  await save();
  await vi.waitFor(() => expect(onSubmitted).toHaveBeenCalledOnce());
  expect(getRegisteredBackends()).toEqual([{ ...backend, name: "Renamed" }]);
});

test.each<[string, () => unknown]>([
  ["has cancelled", () => userEvent.click(field("cancel"))],
  ["has closed the dialog", cleanup],
  ["has changed the form", () => userEvent.type(field("name"), "!")],
])("a test that ends after the user %s stores nothing", async (_, withdraw) => {
  const { backend, setFaults, getRequests } = await openForm();
  // Holds one answer back for 500 ms, so the connection test is still running when the user
  // withdraws.
  await setFaults({ method: "GET", path: "/api/settings", delay_ms: 500, times: 1 });
  const countTests = async () =>
    (await getRequests()).filter(({ path }) => path === "/server_info").length;
  // The form has already asked for /server_info by itself, so only a rise above this count proves
  // that the save ran its test.
  const before = await countTests();
  await save();
  await withdraw();
  await vi.waitFor(async () => expect(await countTests()).toBeGreaterThan(before));
  // Leaves a late result time to be stored, as the check below would otherwise pass too early.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(getRegisteredBackends()).toEqual([backend]);
});

test("a stored key goes to no other host", async () => {
  const { backend } = await openForm();
  // One more character makes it a different host, which empties the key field; deleting that
  // character brings the stored key back.
  await userEvent.type(field("host"), "0");
  expect(field("api-key").value).toBe("");
  await userEvent.type(field("host"), "{Backspace}");
  expect(field("api-key").value).toBe(backend.apiKey);
});
