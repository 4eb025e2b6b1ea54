/*
 * Runs partial answers of a backend through normalizeSettingsResponse and compares each result
 * with the fields that its case is about. The cases cover missing and null values, blocks against
 * flat fields, and values of a wrong type.
 */
import { expect, test } from "vitest";
import { DEFAULT_SETTINGS, normalizeSettingsResponse } from "./settings.ts";

const { agent_settings, conversation_settings } = DEFAULT_SETTINGS;

// An empty model falls back to the default, while an empty base_url is a value and stays. The
// string "50" reads as null in max_iterations but remains unchanged inside the block.
test.each<[answer: object, settings: object]>([
  [{}, { ...DEFAULT_SETTINGS, is_new_user: false }],
  [
    { language: null, disabled_skills: null, enable_sound_notifications: null, git_user_name: "" },
    {
      language: null,
      disabled_skills: [],
      enable_sound_notifications: false,
      git_user_name: "velquin",
    },
  ],
  // What stands in a block counts, not the field that repeats it.
  [
    { llm_model: "flat", agent_settings: { llm: { model: "", base_url: "" } } },
    { llm_model: "openai/gpt-5.6-sol", llm_base_url: "" },
  ],
  // A section replaces the default one whole.
  [
    { agent_settings: { condenser: { max_size: 100 } } },
    {
      enable_default_condenser: true,
      condenser_max_size: 100,
      agent_settings: { ...agent_settings, condenser: { max_size: 100 } },
    },
  ],
  [
    { conversation_settings: { security_analyzer: null, max_iterations: "50" } },
    {
      security_analyzer: null,
      max_iterations: null,
      conversation_settings: {
        ...conversation_settings,
        security_analyzer: "none",
        max_iterations: "50",
      },
    },
  ],
  [
    { mcp_config: { a: { url: "u" } }, further: "field" },
    { mcp_config: { a: { transport: "http", url: "u" } }, further: "field" },
  ],
])("%j is completed", (answer, settings) => {
  // toMatchObject ignores fields that a case doesn't list, also inside nested objects.
  expect(normalizeSettingsResponse(answer)).toMatchObject(settings);
});
