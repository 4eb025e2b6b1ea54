// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setActiveBackendSelection } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { AgentProfilesService } from "./agent-profiles-service.ts";

// The same calls run against both kinds of backend, so a difference in how names are sent or
// answers are shaped shows up as one failing case.
test.each(["local", "cloud"])("profiles live the same life on a %s backend", async (kind) => {
  const { served } = await openTestCloud({ orgId: "org-2" });
  // In the local case the selection moves to `served`, with no organisation, before the first
  // service call.
  if (kind === "local") setActiveBackendSelection({ backendId: served.id, orgId: null });

  await AgentProfilesService.saveProfile("first one", { agent_kind: "velquin", persona: "kind" });
  // The slash shows that a name travels as a single path segment: left as it is, "a/b" would
  // address another route.
  await AgentProfilesService.renameProfile("first one", "a/b");
  const { profile } = await AgentProfilesService.getProfile("a/b", "encrypted");
  expect(profile).toMatchObject({ name: "a/b", persona: "kind" });
  // Activation goes by the id that was just read, while the calls around it go by name.
  await AgentProfilesService.activateProfile(profile.id);
  expect(await AgentProfilesService.listProfiles()).toMatchObject({
    active_agent_profile_id: profile.id,
  });
  await AgentProfilesService.deleteProfile("a/b");
  await expect(AgentProfilesService.getProfile("a/b")).rejects.toMatchObject({ status: 404 });

  const config = {
    classifier_model: "small",
    prompt_template: "{{ instance_text }}",
    classes: [],
    model_table: null,
  };
  await MetaProfilesService.saveMetaProfile("a/b", config);
  await MetaProfilesService.activateMetaProfile("a/b");
  expect(await MetaProfilesService.getMetaProfile("a/b")).toEqual({ name: "a/b", config });
  // The list holds summaries instead of whole configurations: `num_classes` is 0 because `classes`
  // is empty.
  expect(await MetaProfilesService.listMetaProfiles()).toEqual({
    meta_profiles: [{ name: "a/b", classifier_model: "small", num_classes: 0 }],
    active_meta_profile: "a/b",
  });
  await MetaProfilesService.deleteMetaProfile("a/b");
  await expect(MetaProfilesService.getMetaProfile("a/b")).rejects.toMatchObject({ status: 404 });
});

// With no `orgId` given, the call has to fail with a telling message and not answer with an empty
// list.
test("a cloud without an organisation has no meta profiles", async () => {
  await openTestCloud();
  await expect(MetaProfilesService.listMetaProfiles()).rejects.toThrow("organization-bound");
});
