// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import { createRoutesStub } from "react-router";
import { afterEach, expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import AgentProfilesPage from "./agent-profiles-settings.tsx";

// Unmounts the page of one case, so that the next doesn't find it in the document.
afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/**
 * The second route gives the redirect a place to land, with a text to look for.
 */
const Page = createRoutesStub([
  { path: "/agents", Component: AgentProfilesPage },
  { path: "/settings", Component: () => "the settings" },
]);

test.each([
  [true, () => screen.findByTestId("agent-profiles-page")],
  [false, () => screen.findByText("the settings")],
])("a cloud says first whether it has agent profiles: %s", async (hasProfiles, findPage) => {
  const { setState } = await openTestCloud();
  // Set before the render, because the page decides by the config that it loads.
  await setState({ config: { feature_flags: { enable_unified_agent_profiles: hasProfiles } } });
  // A new client for each case, or the config cached by the first could decide the second.
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <Page initialEntries={["/agents"]} />
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  expect(await findPage()).toBeTruthy();
});
