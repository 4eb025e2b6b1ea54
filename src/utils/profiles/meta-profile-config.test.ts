/*
 * Checks how a router config is filled up, searched for model names and judged ready to route,
 * first with small configs made by hand and then with the two built-in templates.
 */
import { expect, test } from "vitest";
import {
  canRoute,
  collectRouterModelNames,
  normalizeMetaProfileConfig,
} from "./meta-profile-config.ts";
import { ROUTER_FLASH_TEMPLATE, ROUTER_PRO_TEMPLATE } from "./router-templates.ts";

test("a router's LLM profiles are the first words of its table, and its classifier", () => {
  // "-ignored" lacks the space after its dash, "-  " has no word and "* other" has no dash, so
  // none of them names a model. "gpt-5.4 again" repeats the first item in another case.
  const model_table =
    "Models:\n- GPT-5.4:: coding\n -  fast\n-ignored\n- gpt-5.4 again\n-  \n* other";
  const config = normalizeMetaProfileConfig({ model_table, classifier_model: " judge " });
  expect(collectRouterModelNames(config)).toEqual(["GPT-5.4", "fast", "judge"]);
  // "FAST" differs from the table's "fast" in case alone, so GPT-5.4 and fast remain.
  expect(collectRouterModelNames({ ...config, classifier_model: "FAST" })).toHaveLength(2);
});

test.each([ROUTER_PRO_TEMPLATE, ROUTER_FLASH_TEMPLATE])("$name is ready to route", ({ config }) => {
  expect(canRoute(config)).toBe(true);
  expect(config.prompt_template).toMatch(/\n\{\{ model_table \}\}\n[^]*\n\{\{ instance_text \}\}$/);
  // Eleven and not twelve: the classifier, minimax-m3, is in the table too.
  expect(collectRouterModelNames(config)).toHaveLength(11);
  const cell = String.raw`\d+\.\d\d%/\$\d+\.\d\d`;
  const line = `- \\S+: swe-bench: ${cell}; swt-bench: ${cell}; swe-bench-multimodal: ${cell}; commit0: ${cell}; gaia: ${cell}`;
  expect(config.model_table).toMatch(new RegExp(`^(${line}\n){10}${line}$`));
});

test.each([
  [{ prompt_template: "{{instance_text}}" }, true],
  [{ prompt_template: "{{   instance_text }}" }, true],
  [{ prompt_template: "{{ model_table }}" }, false],
  [{ prompt_template: "{{ instance_text }}", classifier_model: " " }, false],
  [{ classes: [{ name: "bug" }] }, true],
  [{ classes: [{ name: "bug" }], prompt_template: "Which one?" }, false],
])("whether %j can route: %s", (config, expected) => {
  // The row is spread last, so its blank classifier replaces "judge". Normalizing adds the classes
  // that some rows omit.
  expect(canRoute(normalizeMetaProfileConfig({ classifier_model: "judge", ...config }))).toBe(
    expected,
  );
});
