// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { SecretsService } from "./secrets-service.ts";

test("a refused name costs no value, and a change ends where it began", async () => {
  const { getRequests } = await openTestCloud({ orgId: "org-2" });
  await SecretsService.createSecret("A", "1");
  await SecretsService.createSecret("B", "2");
  // Counted after both creations, so that the slice below holds nothing but what the two updates
  // send.
  const before = (await getRequests()).length;
  await expect(SecretsService.updateSecret("A", "B", undefined, "3")).rejects.toMatchObject({
    status: 400,
  });

  const change = SecretsService.updateSecret("A", "C", "x", "3");
  // The change is still under way here: its POST leaves only after the PUT is answered, when org-1
  // is already selected.
  setActiveBackendSelection({ backendId: "cloud", orgId: "org-1" });
  await change;
  const sent = (await getRequests()).slice(before);
  // The first PUT is the refused one, and no POST follows it: "3" never replaces the "2" of B. The
  // second renames A to C, and only then is "3" stored under C.
  expect(sent.map(({ method, path }) => `${method} ${path}`)).toEqual([
    "PUT /api/v1/secrets/A",
    "PUT /api/v1/secrets/A",
    "POST /api/v1/secrets",
  ]);
  expect(await SecretsService.getSecretsOrThrow()).toEqual([]);
  setActiveBackendSelection({ backendId: "cloud", orgId: "org-2" });
  expect(await SecretsService.getSecretsOrThrow()).toEqual([
    { name: "C", description: "x" },
    { name: "B", description: null },
  ]);
});

test("a list is read to its end, and refused when it has none", async () => {
  const { planAnswer } = await openTestCloud();
  const planPages = async (...nextPageIds: (string | null)[]) => {
    for (const next_page_id of nextPageIds) {
      // Named after the page that comes next, so that the expected list shows which pages were
      // read and in what order.
      const items = [{ name: `before ${next_page_id}` }];
      await planAnswer("GET", "/api/v1/secrets/search", 200, { items, next_page_id });
    }
  };
  await planPages("2", "");
  expect(await SecretsService.getSecretsOrThrow()).toEqual([
    { name: "before 2" },
    { name: "before " },
  ]);

  // Three attempts.
  await planPages("2", "3", "2", "2", "2", "2", "2");
  // The seven answers are used up as 2, 3, 2, then 2, 2 and 2, 2. Each group ends by pointing to a
  // page it has already been sent to.
  await expect(SecretsService.getSecretsOrThrow()).rejects.toThrow("same page");
});
