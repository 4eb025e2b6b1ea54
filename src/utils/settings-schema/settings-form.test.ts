import type { SettingsField } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  coerceFieldValue,
  editSecret,
  type FormValue,
  normalizeComparableValue,
  normalizeFieldValue,
} from "./field-values.ts";
import {
  LLM_SUBSCRIPTION_SCHEMA_FIELDS,
  withLlmSubscriptionSchemaFields,
} from "./llm-subscription-fields.ts";
import { formValuesToProfileSection, profileSectionToFormValues } from "./profile-behavior.ts";
import {
  buildInitialSettingsFormValues,
  buildSdkSettingsPayloadForView,
  getVisibleSettingsSections,
  inferInitialView,
} from "./settings-form.ts";

const field = (key: string, changes: Partial<SettingsField> = {}): SettingsField => ({
  key,
  label: "Limit",
  description: null,
  section: "general",
  section_label: "General",
  value_type: "string",
  default: null,
  choices: [],
  depends_on: [],
  prominence: "critical",
  secret: false,
  required: false,
  ...changes,
});

test.each<[type: SettingsField["value_type"], typed: FormValue, stored: unknown, isSame: boolean]>([
  ["number", " 12 ", 12, true],
  ["number", "", null, true],
  ["integer", "many", 0, false],
  ["boolean", "false", false, true],
  ["object", ' { "b": 1, "a": [2] } ', { a: [2], b: 1 }, true],
  ["object", "{ }", null, true],
  ["array", "[]", null, false],
  ["string", "", null, false],
])("for a field of type %s, %j and the stored %j are the same: %s", (type, typed, stored, is) => {
  const value = field("x", { value_type: type });
  expect(normalizeComparableValue(value, typed) === normalizeComparableValue(value, stored)).toBe(
    is,
  );
});

test.each<[changes: Partial<SettingsField> & { key?: string }, typed: FormValue, saved: unknown]>([
  [{}, "", null],
  [{ secret: true }, "", ""],
  [{ value_type: "boolean" }, " False ", false],
  [{ value_type: "boolean" }, "yes", new Error("Expected a boolean value, received: yes")],
  [{ value_type: "integer" }, "5.0", 5],
  [{ value_type: "integer" }, "5.5", new Error("Expected an integer value, received: 5.5")],
  [{ value_type: "integer" }, "1e20", new Error("Expected an integer value, received: 1e20")],
  [{ value_type: "number" }, "Infinity", new Error("Expected a numeric value, received: Infinity")],
  [
    { value_type: "integer", key: "tool_concurrency_limit" },
    "0",
    new Error("Limit must be at least 1"),
  ],
  [{ value_type: "number", key: "llm.temperature" }, "2.5", new Error("Limit must be at most 2")],
  [{ value_type: "object" }, "[]", new Error("Limit must be a JSON object")],
  [{ value_type: "array" }, "[", new Error("Invalid JSON for Limit")],
  [{ value_type: "integer", choices: [{ label: "Three", value: 3 }] }, "3", 3],
])("of a field with %j, %j is saved as %j", (changes, typed, saved) => {
  const save = () => {
    try {
      return coerceFieldValue(field("x", changes), typed);
    } catch (error) {
      return error;
    }
  };
  expect(save()).toEqual(saved);
});

const MASK = "*".repeat(10);

test.each([
  [MASK, `${MASK}new`, "new"],
  [MASK, "***new*******", "new"],
  [MASK, "*".repeat(9), ""],
  ["new*", "new*er", "new*er"],
])("a secret shown as %j and edited to %j becomes %j", (shown, typed, result) => {
  expect(editSecret(shown, typed)).toBe(result);
});

const schema = {
  model_name: "AgentSettings",
  sections: [
    {
      key: "llm",
      label: "LLM",
      fields: [
        field("llm.model"),
        field("llm.retries", { value_type: "integer", default: 3, prominence: "minor" }),
        field("llm.folder", { prominence: "major", depends_on: ["llm.model=local", "llm.log"] }),
      ],
    },
  ],
};

test("a form begins in the view that shows what was changed, and hides what doesn't apply", () => {
  const settings = { agent_settings: { llm: { retries: 5 } }, agent_settings_schema: schema };
  expect(inferInitialView(settings)).toBe("all");
  expect(inferInitialView({ ...settings, agent_settings: { llm: { retries: null } } })).toBe(
    "basic",
  );
  const values = buildInitialSettingsFormValues(settings);
  expect(values).toEqual({ "llm.model": "", "llm.retries": "5", "llm.folder": "" });
  const shown = (changes: Record<string, FormValue>) =>
    getVisibleSettingsSections(schema, { ...values, ...changes }, "advanced").flatMap(
      ({ fields }) => fields.map(({ key }) => key),
    );
  expect(shown({ "llm.model": "local", "llm.log": "true" })).toEqual([]);
  expect(shown({ "llm.model": "local", "llm.log": true })).toEqual(["llm.folder"]);
});

test("a save sends what was changed, and resets what its view hides", () => {
  const values = { "llm.model": "a", "llm.retries": "9", "llm.folder": "/tmp" };
  const dirty = { "llm.model": true, "llm.retries": true } as const;
  expect(buildSdkSettingsPayloadForView(schema, values, dirty, "advanced")).toEqual({
    llm: { model: "a", retries: 3 },
  });
});

test("a server that serves something else than a schema has no settings to show", () => {
  const page = "<html>" as unknown as null;
  expect(getVisibleSettingsSections(page, {}, "all")).toEqual([]);
  expect(inferInitialView({ agent_settings: null }, page)).toBe("basic");
  expect(normalizeFieldValue(field("x", { value_type: "boolean" }), 0)).toBe(false);
});

test("no server can name a setting that reaches all objects", () => {
  const hostile = { ...schema, sections: [{ key: "", label: "", fields: [field("__proto__.x")] }] };
  expect(() => buildSdkSettingsPayloadForView(hostile, {}, { "__proto__.x": true }, "all")).toThrow(
    "can't be the name of a setting",
  );
});

test("an agent profile holds the behaviour that is its own", () => {
  const keys = ["critic_api_key", "critic_mode", "critic_threshold"];
  const fields = keys.map((key) => field(`verification.${key}`, { default: "x" }));
  const critic = { ...schema, sections: [{ key: "verification", label: "", fields }] };
  const values = profileSectionToFormValues(critic, "verification", { critic_mode: "all" });
  expect(values).toEqual({
    "verification.critic_mode": "all",
    "verification.critic_threshold": "x",
  });
  expect(
    formValuesToProfileSection(critic, "verification", { "verification.critic_mode": "" }),
  ).toEqual({ critic_mode: null });
});

test("the fields of a subscription are added where the server leaves them out", () => {
  const [, vendor] = LLM_SUBSCRIPTION_SCHEMA_FIELDS;
  const completed = withLlmSubscriptionSchemaFields({
    ...schema,
    sections: [{ key: "llm", label: "", fields: [field("llm.auth_type")] }],
  });
  expect(completed.sections[0]?.fields).toEqual([field("llm.auth_type"), vendor]);
  expect(withLlmSubscriptionSchemaFields(completed)).toBe(completed);
});
