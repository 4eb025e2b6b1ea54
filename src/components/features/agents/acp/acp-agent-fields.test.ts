/*
 * Checks the pure functions behind the external agent form, without rendering anything. The cases
 * cover how a stored profile fills the fields, when a command line counts as a known preset, what
 * an edit does to the model, and which model choice is shown as selected.
 */
import { expect, test } from "vitest";
import { ACP_PROVIDERS } from "#/utils/acp/providers.ts";
import {
  type AcpAgentFields,
  editCommand,
  findAcpPreset,
  toAcpAgentFields,
} from "./acp-agent-fields.ts";
import { getAcpModelChoices } from "./acp-model-choices.ts";

/**
 * Has to equal the codex default command in the provider table, word for word, so a change there
 * has to be made here too.
 */
const CODEX = "npx -y --prefer-offline @agentclientprotocol/codex-acp@2.2.2";

// The rows show that an empty command falls back to the provider's default, that extra arguments
// are appended and quoted again where they hold a space, and that the model is trimmed.
test.each<[object, Partial<AcpAgentFields>]>([
  [
    { acp_server: "codex", acp_command: [] },
    { commandText: CODEX, acpModel: "" },
  ],
  [{ acp_server: "codex", acp_args: ["-c", "a b"] }, { commandText: `${CODEX} -c 'a b'` }],
  [
    { acp_server: "custom", acp_command: "my-agent 'a b'", acp_model: " m1 " },
    { commandText: "my-agent 'a b'", acpModel: "m1", isCustomAcpModel: true },
  ],
  [
    { acp_server: "gemini-cli", acp_model: "acp-managed" },
    { acpModel: "gemini-2.5-pro", isCustomAcpModel: false },
  ],
  [{ agent_kind: "velquin", acp_server: "codex" }, { commandText: "" }],
])("a profile with %j fills the form with %j", (profile, fields) => {
  // The profile is spread last, so the final row can replace the agent kind and get empty fields.
  expect(toAcpAgentFields({ agent_kind: "acp", ...profile })).toMatchObject(fields);
});

test("a command line is the agent's own when its words are, however they are written", () => {
  const findKey = (text: string) => findAcpPreset(text, ACP_PROVIDERS)?.key;
  // Quotes and a line break around a word don't change the words, so the preset is still found.
  expect(findKey(CODEX.replace("-y ", "'-y'\n  "))).toBe("codex");
  // Quoting both words together makes them one, which leaves three words instead of four.
  expect(findKey(CODEX.replace("npx -y", "'npx -y'"))).toBeUndefined();
  expect(findKey(`${CODEX} --more`)).toBeUndefined();
});

test("the model goes with the agent that had it", () => {
  const fields = { commandText: CODEX, acpModel: "gpt", isCustomAcpModel: false, acpEffort: "" };
  // The trailing space changes no word. toEqual also makes sure that no model is returned, so the
  // caller keeps gpt.
  expect(editCommand(fields, `${CODEX} `, ACP_PROVIDERS)).toEqual({ commandText: `${CODEX} ` });
  expect(editCommand(fields, "other", ACP_PROVIDERS)).toMatchObject({ acpModel: "" });
});

/**
 * Two answers of a discovery: one with a single model that is also the default, and one that
 * brought nothing.
 */
const OFFERED = { models: [{ id: "a", label: "A" }], defaultModelId: "a" };
const NOTHING = { models: [], defaultModelId: null };

// Each row holds the model, whether it is typed, the preset, the discovery, the expected key and
// the expected model ids joined by spaces.
test.each([
  ["", false, "codex", OFFERED, "__agent_default_model__", "a"],
  ["a", false, "codex", OFFERED, "a", "a"],
  // A model that the agent no longer offers stays chosen.
  ["old", false, "codex", OFFERED, "old", "a old"],
  ["a", true, "codex", OFFERED, "__custom_model__", "a"],
  // Its own choice may not work, so a model has to be named.
  ["", false, "gemini-cli", OFFERED, "__custom_model__", "a"],
  ["", false, null, OFFERED, "__agent_default_model__", "a"],
  ["", false, null, NOTHING, "__custom_model__", ""],
])("%j (typed: %s) of %s is shown as a choice", (acpModel, typed, preset, offered, key, ids) => {
  const fields = { commandText: "", acpModel, isCustomAcpModel: typed, acpEffort: "" };
  const { selectedKey, models } = getAcpModelChoices(fields, preset, offered);
  expect(selectedKey).toBe(key);
  expect(models.map(({ id }) => id).join(" ")).toBe(ids);
});
