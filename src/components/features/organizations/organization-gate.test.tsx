// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { OrganizationGate } from "./organization-gate.tsx";

// Unmounts what was rendered, so that texts left in the document can't be found by another test.
afterEach(cleanup);

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

test("screens wait for an organisation, and give way to the news that it is suspended", async () => {
  const { setState, planAnswer } = await openTestCloud();
  const team = { id: "org-2", name: "Team", is_personal: false };
  await setState({ organizations: [{ id: "org-1", name: "Mine", is_personal: true }, team] });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ActiveBackendProvider telemetry={telemetry}>
        <OrganizationGate>the page</OrganizationGate>
      </ActiveBackendProvider>
    </QueryClientProvider>,
  );
  // The organisations haven't arrived at the first render, so the gate still holds its children
  // back.
  expect(screen.queryByText("the page")).toBeNull();
  await screen.findByText("the page");
  // The test never chose org-1: the gate's own effect did, by calling setActive with the id found
  // for it.
  expect(getActiveBackend().orgId).toBe("org-1");

  await planAnswer("GET", "/api/any", 403, { detail: "Organization is suspended" });
  // The outcome of the call doesn't matter, hence the empty catch. What counts is the suspension
  // it leaves behind, and act lets the gate render that.
  await act(() => callCloudProxy({ method: "GET", path: "/api/any" }).catch(() => {}));
  expect((await screen.findByRole("alert")).textContent).toBe(
    I18nKey.BACKEND$ORGANIZATION_SUSPENDED,
  );
  // The suspension is looked up by backend and organisation, so moving to org-2 opens the gate
  // again.
  fireEvent.click(screen.getByRole("button", { name: "Team" }));
  await screen.findByText("the page");
  expect(getActiveBackend().orgId).toBe("org-2");
});
