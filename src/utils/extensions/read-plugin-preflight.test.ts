import { expect, test } from "vitest";
import { readPluginPreflight } from "./read-plugin-preflight.ts";

test("what a foreign plugin says in another form than expected is left out", () => {
  const properties = {
    days: { type: "integer", title: { en: "Days" }, default: "many" },
    tone: { enum: ["dry", { a: 1 }, 3], description: 5, default: "dry" },
    note: { type: ["string"], "ui:widget": "textarea" },
    broken: "text",
  };
  const manifest = {
    name: {},
    description: ["x"],
    config_schema: { properties, required: "days" },
  };
  expect(readPluginPreflight({ manifest, suggested_trigger: "daily" })).toMatchObject({
    name: null,
    description: null,
    resolvedRef: null,
    suggestedTrigger: null,
    fields: [
      { key: "days", type: "integer", label: "days", isRequired: false, defaultValue: undefined },
      {
        key: "tone",
        type: "string",
        choices: ["dry", 3],
        helpText: undefined,
        defaultValue: "dry",
      },
      { key: "note", type: "string", isMultiline: true },
    ],
  });
  for (const answer of [null, "", { manifest: 1 }]) {
    expect(() => readPluginPreflight(answer as never)).not.toThrow();
  }
});
