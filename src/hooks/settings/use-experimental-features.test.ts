// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { updateExperimentalFeature } from "#/api/experimental-features-service.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { isExperimentalFeatureOn } from "./use-experimental-features.ts";

test("a feature is on where its backend has it switched on", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  const feature = "conversation_mentions";
  // Each call gets a new client, since a cached list would hide the change made in between.
  const isOn = (target = backend) => isExperimentalFeatureOn(new QueryClient(), target, feature);
  expect(await isOn()).toBe(false);
  await updateExperimentalFeature(backend, feature, true);
  expect(await isOn()).toBe(true);
  // Only the kind differs, and the switch that is still on no longer counts.
  expect(await isOn({ ...backend, kind: "cloud" })).toBe(false);
  // An older server.
  await setFaults({ method: "GET", path: "/api/settings/experimental", status: 404 });
  // The 404 ends as `false`, not as an error for the caller.
  expect(await isOn()).toBe(false);
});
