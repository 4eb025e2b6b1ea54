/*
 * Sends tool schemas through the real Google package to the strict test endpoint, to show that
 * `schemaForGoogle` makes them acceptable.
 */
import { createGoogleGenerativeAI } from "@ai-sdk/google";
import { expect, onTestFinished, test } from "vitest";
import { openTestGoogle } from "./open-test-google.ts";
import { schemaForGoogle } from "./schema-for-google.ts";

test("Google takes the tools of any MCP server", async () => {
  const google = await openTestGoogle();
  onTestFinished(google.close);
  const baseURL = `${google.address}/v1beta`;
  const model = createGoogleGenerativeAI({ apiKey: "a-key", baseURL }).languageModel("gemini-3");
  const text = { type: "string" } as const;
  // Each property has something that the endpoint refuses or the package can't pass on, and is
  // tried alone so that none hides another.
  const properties = {
    format: { ...text, format: "uri" },
    list: { type: "array" },
    pair: { type: ["array", "null"], items: [text, { type: "number" }] },
    size: { oneOf: [{ type: "integer" }, { ...text, enum: ["all", "none"] }] },
    mixed: { enum: [1, "two", null] },
  };
  const ask = (inputSchema: object) =>
    model.doGenerate({
      prompt: [{ role: "user", content: [{ type: "text", text: "Hello" }] }],
      tools: [{ type: "function", name: "draw", inputSchema }],
    });
  // The unchanged schema has to fail first, or its success afterwards would prove nothing.
  for (const [name, property] of Object.entries(properties)) {
    const schema = { type: "object", properties: { [name]: property } };
    await expect(ask(schema)).rejects.toThrow(/ payload |enum/);
    await ask(schemaForGoogle(schema));
  }
  // The same properties again, now below `$defs` and reached by a reference inside `allOf`, to
  // test that the change goes all the way down.
  const nested = {
    type: "object",
    properties: { inner: { allOf: [{ $ref: "#/$defs/inner" }], description: "All of it" } },
    $defs: { inner: { type: "object", properties } },
  };
  await ask(schemaForGoogle(nested));
});
