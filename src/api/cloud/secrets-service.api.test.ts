// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "./open-test-cloud.ts";
import { fetchCloudSecrets, saveCloudSecret } from "./secrets-service.api.ts";

// The failed rename takes up one PUT and the good change a PUT and a POST, so the three requests
// checked below also show that a 400 isn't tried again.
test("a refused name costs no value, and a change ends where it began", async () => {
  const { getRequests } = await openTestCloud({ orgId: "org-2" });
  await saveCloudSecret({ name: "A", value: "1" });
  await saveCloudSecret({ name: "B", value: "2" });
  const before = (await getRequests()).length;
  await expect(saveCloudSecret({ name: "B", value: "3", previousName: "A" })).rejects.toMatchObject(
    { status: 400 },
  );

  // The target is taken before the first await, so the switch to org-1 on the next line moves
  // neither the PUT nor the POST.
  const change = saveCloudSecret({ name: "C", value: "3", description: "x", previousName: "A" });
  setActiveBackendSelection({ backendId: "cloud", orgId: "org-1" });
  await change;
  const sent = (await getRequests()).slice(before);
  expect(sent.map(({ method, path }) => `${method} ${path}`)).toEqual([
    "PUT /api/v1/secrets/A",
    "PUT /api/v1/secrets/A",
    "POST /api/v1/secrets",
  ]);
  // Nothing landed in org-1. In org-2 the renamed secret stands once, as C, and the refused change
  // left B there.
  expect(await fetchCloudSecrets()).toEqual([]);
  setActiveBackendSelection({ backendId: "cloud", orgId: "org-2" });
  expect(await fetchCloudSecrets()).toEqual([
    { name: "C", description: "x" },
    { name: "B", description: null },
  ]);
});

test("a list is read to its end, and refused when it has none", async () => {
  const { planAnswer } = await openTestCloud();
  const planPages = async (...nextPageIds: (string | null)[]) => {
    for (const next_page_id of nextPageIds) {
      // Each item carries the id of the page after it, which shows the order of reading.
      const items = [{ name: `before ${next_page_id}` }];
      await planAnswer("GET", "/api/v1/secrets/search", 200, { items, next_page_id });
    }
  };
  // An empty id ends the list just as null would.
  await planPages("2", "");
  expect(await fetchCloudSecrets()).toEqual([{ name: "before 2" }, { name: "before " }]);

  // Three attempts.
  await planPages("2", "3", "2", "2", "2", "2", "2");
  // A repeated id ends an attempt, so the seven answers go as 2, 3, 2, then 2, 2 and again 2, 2.
  await expect(fetchCloudSecrets()).rejects.toThrow("same page");
});
