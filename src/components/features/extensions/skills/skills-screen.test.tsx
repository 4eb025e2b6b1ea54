// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { MemoryRouter } from "react-router";
import { afterEach, expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { SkillsScreen } from "./skills-screen.tsx";

afterEach(cleanup);

/**
 * Two empty methods are all the provider is given here, and one object outside the component keeps
 * its identity across renders.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/**
 * readSwitches answers in this order, so true, false, false means that only debugging is on.
 */
const NAMES = ["debugging", "code-review", "fix-ci"];

/**
 * Can be called twice in one test: the earlier screen is unmounted first, and a new QueryClient
 * starts with an empty cache, so the second screen shows what the cloud kept and not what the
 * first one remembered.
 */
async function openScreen({ planAnswer }: Awaited<ReturnType<typeof openTestCloud>>) {
  cleanup();
  const items = NAMES.map((name) => ({ name, type: "a type that the page doesn't know" }));
  await planAnswer("GET", "/api/v1/skills/search", 200, { items, next_page_id: null });
  render(
    <MemoryRouter>
      <QueryClientProvider client={new QueryClient()}>
        <ActiveBackendProvider telemetry={telemetry}>
          <SkillsScreen />
        </ActiveBackendProvider>
      </QueryClientProvider>
    </MemoryRouter>,
  );
}

const press = (name: string) => fireEvent.click(screen.getByTestId(`skill-toggle-${name}`));
const readSwitches = () =>
  NAMES.map((name) => screen.getByTestId(`skill-toggle-${name}`).getAttribute("aria-checked"));

test("skills that are switched in quick succession all end as they are shown", async () => {
  const cloud = await openTestCloud();
  // Bodies of the requests other than GET, in the order in which the cloud lists them.
  const getSaves = async () =>
    (await cloud.getRequests()).flatMap(({ method, body }) => (method === "GET" ? [] : [body]));
  await openScreen(cloud);
  await screen.findByTestId("skill-toggle-debugging");
  press("debugging");
  // The first save has to reach the cloud before the next presses. Otherwise its list could
  // already be outdated when its turn comes, and it would be skipped.
  await vi.waitFor(async () => expect(await getSaves()).toHaveLength(1));
  // The lists grow from debugging alone to two names, then three, then back to code-review and
  // fix-ci. Only the last still equals the newest choice when its turn comes.
  for (const name of ["code-review", "fix-ci", "debugging"]) press(name);
  expect(readSwitches()).toEqual(["true", "false", "false"]);
  // Those in between are never sent.
  await vi.waitFor(async () =>
    expect(await getSaves()).toEqual([
      { disabled_skills: ["debugging"] },
      { disabled_skills: ["code-review", "fix-ci"] },
    ]),
  );

  // Refused, which the user is told. The switch stays as it was left.
  await cloud.planAnswer("POST", "/api/v1/settings", 403);
  press("debugging");
  await vi.waitFor(async () => expect(await getSaves()).toHaveLength(3));
  expect(readSwitches()).toEqual(["false", "false", "false"]);

  // The refused list was not kept, so debugging is on again.
  await openScreen(cloud);
  await screen.findByTestId("skill-toggle-debugging");
  expect(readSwitches()).toEqual(["true", "false", "false"]);
});

test("nothing can be switched before the settings have been read", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const cloud = await openTestCloud();
  await cloud.planAnswer("GET", "/api/v1/settings", 403);
  await openScreen(cloud);
  const retry = await screen.findByTestId("skills-settings-failure-retry");
  expect(screen.queryByTestId("skill-toggle-debugging")).toBeNull();
  fireEvent.click(retry);
  await screen.findByTestId("skill-toggle-debugging");
  warn.mockRestore();
});
