/*
 * Checks that a profile's one-line command reaches the settings as separate words.
 */
import { expect, test } from "vitest";
import { buildAgentSettingsDiffForProfile } from "./agent-settings-diff.ts";

test("the settings get the words of a profile's command line", () => {
  // Arguments and model are left out on purpose, to show their defaults: an empty list and null.
  const profile = { agent_kind: "acp", acp_server: "custom", acp_command: "'my agent' --acp" };
  expect(buildAgentSettingsDiffForProfile(profile as never)).toEqual({
    agent_kind: "acp",
    acp_server: "custom",
    acp_command: ["my agent", "--acp"],
    acp_args: [],
    acp_model: null,
  });
});
