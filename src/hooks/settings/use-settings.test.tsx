// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import {
  ActiveBackendProvider,
  useActiveBackendContext,
} from "#/contexts/active-backend-context.tsx";
import { useSaveSettings } from "./use-save-settings.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { migrateSkillEnablement, toSkillEnablement } from "#/utils/extensions/skill-enablement.ts";
import { useSettings } from "./use-settings.ts";

// Unmounts what a test rendered, so that its hooks don't go on reacting to the shared backend
// store during the next test.
afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/** A page that has just been loaded, with a screen that shows settings and saves them. */
function openPage(...backends: Backend[]) {
  // The settings cache, the registered backends and the selection outlive a rendered page.
  // Resetting them, together with a new QueryClient, makes a second call within one test behave
  // like a reload.
  SettingsService.invalidateCache();
  setRegisteredBackends(() => backends);
  setActiveBackendSelection(null);
  const queryClient = new QueryClient();
  const { result } = renderHook(
    () => ({ settings: useSettings(), save: useSaveSettings(), ...useActiveBackendContext() }),
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={queryClient}>
          <ActiveBackendProvider telemetry={telemetry}>{children}</ActiveBackendProvider>
        </QueryClientProvider>
      ),
    },
  );
  return {
    page: result,
    // Compares only the fields that are named, and waits for them, since a read or a save reaches
    // the hook some renders later.
    shows: (settings: object) =>
      vi.waitFor(() => expect(result.current.settings.data).toMatchObject(settings)),
  };
}

const READ = { method: "GET", path: "/api/settings" };
/**
 * Only reading is refused. A save would still get through to the server, so nothing but the client
 * can keep it from overwriting the record.
 */
const refused = { ...READ, status: 403 };

test("without a backend, or with one that keeps no settings, there are the defaults", async () => {
  // The query is disabled here and shows placeholder data, which counts as success although
  // nothing was fetched.
  const { settings } = openPage().page.current;
  expect(settings).toMatchObject({ data: DEFAULT_SETTINGS, isSuccess: true, isFetched: false });

  const { backend, setFaults } = await openTestAgentServer();
  // A 404 stands for a server that keeps no settings. The hook then puts the defaults in place of
  // the data but leaves the error as it is, so both can be seen at once.
  await setFaults({ ...READ, status: 404 });
  const { page, shows } = openPage(backend);
  await shows(DEFAULT_SETTINGS);
  expect(page.current.settings).toMatchObject({ isError: true, error: { status: 404 } });
  await setFaults();
  await page.current.save.mutateAsync({ git_user_name: " Ada " });
  await shows({ git_user_name: "Ada" });
});

type Page = ReturnType<typeof openPage>["page"]["current"];

// With null the very first read fails, so there is nothing but defaults to show. A function makes
// a later read fail, after the real settings were on the screen.
test.each<[moment: string, readAgain: ((page: Page) => Promise<unknown>) | null]>([
  ["when the page opens", null],
  ["when it asks again", ({ settings }) => settings.refetch()],
  ["after it has saved", ({ save }) => save.mutateAsync({ language: "de" })],
])("a read that fails %s overwrites nothing", async (_, readAgain) => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { backend, setFaults } = await openTestAgentServer();
  // Registers the backend, so that the direct calls of the service below have one to go to.
  openPage(backend);
  await SettingsService.saveSettings({
    language: "de",
    disabled_skills: ["mine", "debugging"],
    home_pinned_automations: ["one"],
    agent_settings_diff: { llm: { model: "m", api_key: "secret" } },
  });
  await SettingsService.createMcpServer("files", { transport: "stdio", command: "x" });
  // The record as the server holds it before anything fails. It is compared as a whole at the end,
  // so one overwritten field is enough to fail the test.
  const stored = await SettingsService.fetchSettingsFromApi("encrypted");

  // For the first case the refusal has to be in place before the page opens, or its first read
  // would succeed.
  if (!readAgain) await setFaults(refused);
  const { page, shows } = openPage(backend);
  if (readAgain) {
    await shows({ language: "de" });
    await setFaults(refused);
    SettingsService.invalidateCache();
    await readAgain(page.current);
  }
  // A record that was shown before stays, marked as outdated, and keeps "de". Without one the
  // defaults appear, and with them "en".
  await shows(
    readAgain
      ? { is_substitute: "outdated", language: "de" }
      : { is_substitute: "defaults", language: "en" },
  );

  // What screens do by themselves and at the user's wish.
  const { data = DEFAULT_SETTINGS } = page.current.settings;
  // These are built once from the substitute record and don't follow later reads. After a failed
  // first read, the last one would write a whole record of defaults with "fr" as its language.
  const changes = [
    { ...migrateSkillEnablement(toSkillEnablement(data)) },
    { disabled_skills: [...data.disabled_skills, "other"] },
    { agent_settings_diff: { ...data.agent_settings } },
    { ...data, language: "fr" },
  ];
  const tryToSave = async () => {
    for (const change of changes) {
      await expect(page.current.save.mutateAsync(change)).rejects.toThrow("SETTINGS$FETCH_ERROR");
    }
  };
  await tryToSave();
  await setFaults();
  await page.current.settings.refetch();
  await shows({ disabled_skills: ["mine", "debugging"] });
  // A screen that began with the real settings has nothing to lose.
  if (readAgain) await vi.waitFor(() => page.current.save.mutateAsync({ language: "de" }));
  else await tryToSave();
  // The save of "de" just above repeats the stored language, so the records are equal in that case
  // too.
  expect(await SettingsService.fetchSettingsFromApi("encrypted")).toEqual(stored);

  // The refusal ends with the page: after a reload that reads the real settings, a change of
  // language goes through and leaves the skills alone.
  const reloaded = openPage(backend);
  await reloaded.shows({ language: "de", disabled_skills: ["mine", "debugging"] });
  await reloaded.page.current.save.mutateAsync({ language: "fr" });
  await reloaded.shows({ language: "fr", disabled_skills: ["mine", "debugging"] });
  warn.mockRestore();
});

test("a backend with a new address shows the settings from there", async () => {
  const [one, other] = [await openTestAgentServer(), await openTestAgentServer()];
  openPage(other.backend);
  await SettingsService.saveSettings({ language: "de" });
  const { page, shows } = openPage(one.backend);
  await shows({ language: null });
  // The id stays the same, and with it the query key of the settings, so the new host itself has
  // to bring about another read.
  page.current.updateBackend(one.backend.id, { host: other.backend.host });
  await vi.waitFor(() => expect(page.current.settings.data?.language).toBe("de"));
});
