// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { SdkSectionPage, type SdkSectionPageProps } from "./sdk-section-page.tsx";
import type { SettingsSaveControl } from "./settings-save-control.ts";

beforeEach(() => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
});
afterEach(cleanup);

/**
 * The provider requires telemetry callbacks; these do nothing.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/**
 * The three entries below differ in source, section and keepsHiddenFields. CRITIC and CONFIRMATION
 * both name a "verification" section, but in different schemas.
 */
const LIMITS = [{ settingsSource: "conversation_settings", sectionKeys: ["general"] }] as const;
const CRITIC = [{ settingsSource: "agent_settings", sectionKeys: ["verification"] }] as const;
const CONFIRMATION = [
  {
    settingsSource: "conversation_settings",
    sectionKeys: ["verification"],
    keepsHiddenFields: true,
  },
] as const;

/**
 * Starts a server for one test and makes it the only registered backend. Call it before openPage,
 * so that the page finds this backend on its first render.
 */
async function openServer() {
  const server = await openTestAgentServer();
  // The service outlives a single test, so settings cached from an earlier server could otherwise
  // be read here.
  SettingsService.invalidateCache();
  setRegisteredBackends(() => [server.backend]);
  setActiveBackendSelection(null);
  return server;
}

/**
 * Each page gets its own query client, so no query results pass from one test to the next.
 */
function openPage(props: SdkSectionPageProps) {
  const queryClient = new QueryClient();
  render(
    <QueryClientProvider client={queryClient}>
      <ActiveBackendProvider telemetry={telemetry}>
        <SdkSectionPage {...props} />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  // Stands for any later refetch: the mounted queries are marked stale and read again, and the
  // promise settles once they are done.
  return { readAgain: () => queryClient.invalidateQueries() };
}

const find = (key: string) => screen.findByTestId<HTMLInputElement>(`sdk-settings-${key}`);
const saveButton = () => screen.getByTestId<HTMLButtonElement>("save-button");
/**
 * Asks the server and not the form, so a test sees what was really stored.
 */
const readStored = () => SettingsService.fetchSettingsFromApi();

async function type(key: string, text: string) {
  const input = await find(key);
  await userEvent.clear(input);
  // An empty text leaves the field cleared.
  if (text) await userEvent.type(input, text);
}

test("what the user has typed outlives what others store meanwhile, and is saved beside it", async () => {
  await openServer();
  const { readAgain } = openPage({ settingsSources: LIMITS });
  await type("max_iterations", "70");
  await type("max_iterations", "500");
  // 500 is what the field held at the start, so typing it again leaves nothing to save, even
  // though the user has edited the field.
  expect(saveButton().disabled).toBe(true);
  await type("max_iterations", "70");

  // Another writer changes the field being edited and one that isn't.
  const others = { max_iterations: 90, max_budget_per_run: 3 };
  await SettingsService.saveSettings({ conversation_settings_diff: others });
  await readAgain();
  // The 3 shows that the form has taken in the new settings. Only then does the next check prove
  // that the typed 70 was kept over the stored 90.
  await vi.waitFor(async () => expect((await find("max_budget_per_run")).value).toBe("3"));
  expect((await find("max_iterations")).value).toBe("70");

  await userEvent.click(saveButton());
  await vi.waitFor(() => expect(saveButton().disabled).toBe(true));
  // The save sends 70 over the stored 90 and leaves the other writer's 3 alone.
  expect((await readStored()).conversation_settings).toMatchObject({
    max_iterations: 70,
    max_budget_per_run: 3,
  });
});

test("a save resets what its view hides, but for what must not change unseen", async () => {
  await openServer();
  await SettingsService.saveSettings({
    agent_settings_diff: { verification: { critic_enabled: true, critic_threshold: 0.9 } },
    conversation_settings_diff: { confirmation_mode: true },
  });
  openPage({ settingsSources: [...CRITIC, ...CONFIRMATION] });
  await find("confirmation_mode");
  // Switches to the basic view, where confirmation_mode is no longer drawn.
  await userEvent.click(screen.getByTestId("sdk-section-basic-toggle"));
  expect(screen.queryByTestId("sdk-settings-confirmation_mode")).toBeNull();
  // A changed field is needed, as the save button is disabled without one.
  await type("verification.critic_api_key", "key");
  await userEvent.click(saveButton());
  await vi.waitFor(() => expect(saveButton().disabled).toBe(true));
  const { agent_settings, conversation_settings } = await readStored();
  // The 0.9 stored above was hidden in the basic view, and its entry lacks keepsHiddenFields, so
  // the save put it back to 0.6.
  expect(agent_settings.verification?.critic_threshold).toBe(0.6);
  // Hidden as well, but its entry has keepsHiddenFields. The payload for that source is then built
  // as for the "all" view, and the stored true survives.
  expect(conversation_settings.confirmation_mode).toBe(true);
  // Nor is the user taken to another view.
  expect(screen.queryByTestId("sdk-settings-confirmation_mode")).toBeNull();
});

test("a choice that was cleared shows that there is none", async () => {
  await openServer();
  // A cleared choice is stored as null, which must appear as "none" and not as an empty field.
  const cleared = { confirmation_mode: true, security_analyzer: null };
  await SettingsService.saveSettings({ conversation_settings_diff: cleared });
  openPage({ settingsSources: CONFIRMATION });
  expect((await find("security_analyzer")).value).toBe("none");
});

test("a page whose settings could not be read says so, and works once they are read", async () => {
  const { setFaults } = await openServer();
  await SettingsService.saveSettings({ conversation_settings_diff: { max_iterations: 90 } });
  await setFaults({ method: "GET", path: "/api/settings", status: 403 });
  const { readAgain } = openPage({ settingsSources: LIMITS });
  const retry = await screen.findByTestId("settings-unreadable-retry");
  // Without any settings to show, the notice takes the place of the whole form, save button
  // included.
  expect(screen.queryByTestId("save-button")).toBeNull();
  // Called without a fault, this lets requests succeed again.
  await setFaults();
  await userEvent.click(retry);
  expect((await find("max_iterations")).value).toBe("90");

  // A later failure leaves the form, but nothing is saved before the settings can be read again.
  await type("max_iterations", "70");
  await setFaults({ method: "GET", path: "/api/settings", status: 403 });
  // With the cache emptied, the next read has to go to the server and meets the fault.
  SettingsService.invalidateCache();
  await readAgain();
  const retryLater = await screen.findByTestId("settings-unreadable-retry");
  // The form is still there with 70 typed, but this click must store nothing.
  await userEvent.click(saveButton());
  // The fault is lifted before the check because readStored uses the same GET request.
  await setFaults();
  expect((await readStored()).conversation_settings.max_iterations).toBe(90);
  await userEvent.click(retryLater);
  await vi.waitFor(() => expect(screen.queryByTestId("settings-unreadable")).toBeNull());
  // The typed 70 outlived both the failure and the retry, so it can be saved without typing it
  // again.
  await userEvent.click(saveButton());
  await vi.waitFor(() => expect(saveButton().disabled).toBe(true));
  expect((await readStored()).conversation_settings.max_iterations).toBe(70);
});

// 404 and 401 have hints of their own. 500 has none, so just the fallback shows, here as its bare
// translation key.
test.each([
  [{ status: 404 }, "Upgrade to a recent"],
  [{ status: 401 }, "X-Session-API-Key"],
  [{ status: 500 }, "SETTINGS$SDK_SCHEMA_UNAVAILABLE"],
])("a schema answered with %j is told, with a way to try again", async (fault, text) => {
  const { setFaults } = await openServer();
  // Only the agent schema fails, yet the whole form gives way to the notice, since every entry
  // needs its schema.
  await setFaults({ method: "GET", path: "/api/settings/agent-schema", ...fault });
  openPage({ settingsSources: [...LIMITS, ...CRITIC] });
  const notice = await screen.findByTestId("sdk-schema-unavailable");
  expect(notice.textContent).toContain(text);
  await setFaults();
  await userEvent.click(screen.getByTestId("sdk-schema-unavailable-retry"));
  await find("verification.critic_enabled");
});

test("an owner that saves by itself gets the latest state, and keeps what it laid over", async () => {
  await openServer();
  // Collects each control the page hands out, so the test can use an early one later on.
  const controls: SettingsSaveControl[] = [];
  const { readAgain } = openPage({
    settingsSources: CRITIC,
    initialValueOverrides: { "verification.critic_enabled": true },
    hideSaveButton: true,
    onSaveControlChange: (control) => controls.push(control),
  });
  await type("verification.critic_api_key", "key");
  // The earliest control is used on purpose: an owner may hold on to it, and it must still report
  // what was typed last.
  const [first] = controls;
  expect(first).toMatchObject({ isDirty: true, view: "basic" });
  // critic_enabled is included though the user never touched it, because initial overrides count
  // as changed by default.
  const changes = { verification: { critic_enabled: true, critic_api_key: "key" } };
  expect(first?.getDirtyPayload()).toEqual(changes);

  const others = { verification: { critic_api_key: "other" } };
  await SettingsService.saveSettings({ agent_settings_diff: others });
  await readAgain();
  expect((await find("verification.critic_api_key")).value).toBe("key");

  // Saves through that same early control, after the settings were read again.
  first?.save();
  await vi.waitFor(() =>
    expect(controls.at(-1)).toMatchObject({ isSaving: false, isDirty: false }),
  );
  // The saved key stays in the form as typed, and the override has reached the server.
  expect(controls.at(-1)?.values["verification.critic_api_key"]).toBe("key");
  expect((await readStored()).agent_settings.verification?.critic_enabled).toBe(true);
});
