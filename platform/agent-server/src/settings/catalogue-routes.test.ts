/*
 * Checks through the routes that each offered model, rehearsed ones aside, has a known endpoint
 * without a base URL and a known context window. It also holds the lists against each other, so
 * that no verified model is missing from those offered.
 */
import { expect, test } from "vitest";
import { isRehearsalModel } from "../agent/rehearsal/rehearsed-reply.ts";
import { findKnownModel } from "../models/known-models.ts";
import { locateEndpoint } from "../models/locate-endpoint.ts";
import { openTestSettings } from "./open-test-settings.ts";

test("every model that is offered can be asked with no more than a key", async () => {
  const { call } = await openTestSettings();
  const { models } = (await call("GET /api/llm/models")) as { models: string[] };
  const { providers } = (await call("GET /api/llm/providers")) as { providers: string[] };
  expect(providers).toEqual(
    expect.arrayContaining(["anthropic", "openai", "gemini", "deepseek", "rehearsal"]),
  );
  for (const model of models.filter((id) => !isRehearsalModel(id))) {
    // Only the first slash ends the provider, so a model's name may hold more of them.
    const name = model.slice(model.indexOf("/") + 1);
    expect(locateEndpoint({ model, baseUrl: null })).toMatchObject({ model: name });
    expect(findKnownModel(model)?.contextWindow).toBeGreaterThan(0);
  }

  const verified = (await call("GET /api/llm/models/verified")) as {
    models: Record<string, string[]>;
  };
  // Brings the names into the form of the full list, such as "openai/gpt-5.5".
  const ids = Object.entries(verified.models).flatMap(([provider, names]) =>
    names.map((name) => `${provider}/${name}`),
  );
  expect(models).toEqual(expect.arrayContaining(ids));
});
