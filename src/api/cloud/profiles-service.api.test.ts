// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestCloud } from "./open-test-cloud.ts";
import {
  activateCloudProfile,
  deleteCloudProfile,
  fetchCloudProfile,
  fetchCloudProfiles,
  renameCloudProfile,
  saveCloudProfile,
} from "./profiles-service.api.ts";

// The runs take different routes: null leads to the user's settings, "org-2" to the organisation's
// profiles. Callers must see the same results from both.
test.each([null, "org-2"])("profiles look the same with the organisation %s", async (orgId) => {
  const { planAnswer } = await openTestCloud({ orgId });
  const llm = { model: "velquin/glm-5.2", api_key: "secret" };
  await saveCloudProfile("first", { llm, include_secrets: true });
  await renameCloudProfile("first", "mine");
  expect(await fetchCloudProfile("mine")).toMatchObject({
    name: "mine",
    config: { model: llm.model },
    api_key_set: true,
  });
  expect(await activateCloudProfile("mine")).toMatchObject({ name: "mine", llm_applied: true });
  expect(await fetchCloudProfiles()).toMatchObject({ active_profile: "mine" });
  await deleteCloudProfile("mine");
  expect((await fetchCloudProfiles()).profiles).not.toContainEqual(
    expect.objectContaining({ name: "mine" }),
  );

  // The path begins with a star because the base differs between the runs. The name is expected in
  // its encoded form, with the slash as %2F, so that it stays one segment. A null model without an
  // llm means that nothing was applied.
  await planAnswer("POST", "*/profiles/a%2Fb%20c/activate", 200, { name: "a/b c", model: null });
  expect(await activateCloudProfile("a/b c")).toMatchObject({ llm_applied: false });
});
