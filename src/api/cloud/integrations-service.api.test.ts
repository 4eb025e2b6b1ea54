// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  fetchCloudIntegrationsConfig,
  fetchCloudJiraLinkStatus,
  fetchCloudSlackStatus,
} from "./integrations-service.api.ts";
import { openTestCloud } from "./open-test-cloud.ts";

test("a cloud offers what it names with an exact true", async () => {
  const { planAnswer } = await openTestCloud();
  // Jira counts as off here because its flag is absent or anything but true; the later answer
  // shows the same for a string.
  expect(await fetchCloudIntegrationsConfig()).toMatchObject({
    providersConfigured: ["github", "gitlab"],
    deploymentMode: "cloud",
    isOauthV2LoginEnabled: true,
    isJiraEnabled: false,
  });
  // This answer serves one request. Its "true" for Jira is a string and doesn't count, while the
  // boolean for Linear does. The fields left out become an empty list and null.
  await planAnswer("GET", "/api/v1/web-client/config", 200, {
    slack_enabled: true,
    feature_flags: { enable_jira: "true", enable_linear: true },
  });
  expect(await fetchCloudIntegrationsConfig()).toMatchObject({
    providersConfigured: [],
    deploymentMode: null,
    isSlackEnabled: true,
    isJiraEnabled: false,
    isLinearEnabled: true,
  });
});

test("a cloud tells which services the user has connected", async () => {
  const { planAnswer, setState } = await openTestCloud();
  const readStates = () => Promise.all([fetchCloudSlackStatus(), fetchCloudJiraLinkStatus()]);
  expect(await readStates()).toEqual([false, false]);
  await setState({ services: { slack: true, jira: true } });
  expect(await readStates()).toEqual([true, true]);
  // Only a 404 means that no workspace is linked. Any other failure must reach the caller, or a
  // linked user would be told that there is no link.
  await planAnswer("GET", "/integration/jira/workspaces/link", 500);
  await expect(fetchCloudJiraLinkStatus()).rejects.toMatchObject({ status: 500 });
});
