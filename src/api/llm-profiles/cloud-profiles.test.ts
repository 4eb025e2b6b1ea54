// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { ProfilesService } from "./profiles-service.ts";

test.each([null, "org-2"])("profiles look the same with the organisation %s", async (orgId) => {
  const { planAnswer } = await openTestCloud({ orgId });
  const llm = { model: "velquin/glm-5.2", api_key: "secret" };
  await ProfilesService.saveProfile("first", { llm, include_secrets: true });
  await ProfilesService.renameProfile("first", "mine");
  expect(await ProfilesService.getProfile("mine")).toMatchObject({
    name: "mine",
    config: { model: llm.model },
    api_key_set: true,
  });
  expect(await ProfilesService.activateProfile("mine")).toMatchObject({
    name: "mine",
    llm_applied: true,
  });
  expect(await ProfilesService.listProfiles()).toMatchObject({ active_profile: "mine" });
  await ProfilesService.deleteProfile("mine");
  expect((await ProfilesService.listProfiles()).profiles).not.toContainEqual(
    expect.objectContaining({ name: "mine" }),
  );

  await planAnswer("POST", "*/profiles/a%2Fb%20c/activate", 200, { name: "a/b c", model: null });
  expect(await ProfilesService.activateProfile("a/b c")).toMatchObject({ llm_applied: false });
});
