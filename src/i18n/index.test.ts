/*
 * Runs the real i18next setup with small bundles added by hand and checks it through the `i18n`
 * proxy. The tests share one instance, and the language that one test sets stays for the next, so
 * their order matters.
 */
import { createInstance } from "i18next";
import { beforeAll, describe, expect, it } from "vitest";
import {
  addPluralForms,
  createAgentServerI18n,
  i18n,
  initializeI18n,
  setI18n,
  waitForI18n,
} from "./index.ts";

/**
 * The keys cover plural endings, contexts, and the two together.
 */
const english = {
  GREETING: "Hello {{name}}",
  HOOKS$COUNT: "{{count}} hook(s)",
  HOOKS$COUNT_one: "{{count}} hook",
  HOOKS$COUNT_other: "{{count}} hooks",
  RAN_zero: "Ran nothing",
  RAN_one: "Ran {{count}} command",
  RAN_single: "Ran a command",
  RAN_single_continuation: "ran a command",
  RAN_continuation_other: "ran {{count}} commands",
};

describe("the translation runtime", () => {
  beforeAll(async () => {
    // There is no server here: the runtime must come up without its files.
    const instance = await waitForI18n(createAgentServerI18n());
    // Added once the start has settled, under the namespace that the proxy passes with each
    // lookup.
    instance.addResourceBundle("en", "velquin", english);
    instance.addResourceBundle("de", "velquin", { GREETING: "Hallo {{name}}" });
    setI18n(instance);
  });

  // A placeholder without a value stays as it is written, and one inside a value is not filled.
  // Markup is not escaped. With a count of 1, the context "single" finds RAN_single before
  // RAN_one. The error message holds a colon and a full stop, and must come back whole rather than
  // be split into a namespace and keys.
  it.each<[string, Record<string, unknown> | undefined, string]>([
    ["GREETING", { name: "<b>Ada</b> & {{co}}" }, "Hello <b>Ada</b> & {{co}}"],
    ["GREETING", undefined, "Hello {{name}}"],
    ["HOOKS$COUNT", undefined, "{{count}} hook(s)"],
    ["HOOKS$COUNT", { count: 1 }, "1 hook"],
    ["HOOKS$COUNT", { count: 2 }, "2 hooks"],
    ["RAN", { count: 0 }, "Ran nothing"],
    ["RAN", { count: 1 }, "Ran 1 command"],
    ["RAN", { count: 1, context: "single" }, "Ran a command"],
    ["RAN", { count: 1, context: "single_continuation" }, "ran a command"],
    ["RAN", { count: 3, context: "continuation" }, "ran 3 commands"],
    ["Error: no model. Try again", undefined, "Error: no model. Try again"],
    ["SCHEMA$UNKNOWN", { defaultValue: "" }, ""],
  ])("gives %s with %o as %j", (key, options, text) => {
    expect(i18n.t(key, options)).toBe(text);
  });

  // German has only the greeting, so the hooks come from English, and `exists` counts that
  // fallback too. "tlh" is not among the supported languages, so English takes over.
  it("switches the language and keeps English for what is missing", async () => {
    await i18n.changeLanguage("de");
    expect(i18n.t("GREETING", { name: "Ada" })).toBe("Hallo Ada");
    expect(i18n.t("HOOKS$COUNT", { count: 2 })).toBe("2 hooks");
    expect(i18n.exists("HOOKS$COUNT")).toBe(true);
    expect(i18n.exists("HOOKS$OTHER")).toBe(false);
    expect(i18n.dir("ar")).toBe("rtl");
    await i18n.changeLanguage("tlh");
    expect(i18n.t("GREETING", { name: "Ada" })).toBe("Hello Ada");
  });

  // Ukrainian has a form of its own for 3, which these texts lack. addPluralForms copies
  // HOOKS$COUNT_other to HOOKS$COUNT, and that is found before the English text.
  it("takes the general plural where a language lacks one of its own", () => {
    const texts = addPluralForms({
      HOOKS$COUNT_one: "{{count}} хук",
      HOOKS$COUNT_other: "{{count}} х.",
    });
    i18n.addResourceBundle("uk", "velquin", texts);
    // The language is given for this one lookup, so the instance need not switch.
    expect(i18n.t("HOOKS$COUNT", { count: 3, lng: "uk" })).toBe("3 х.");
  });

  // initializeI18n returns the instance that it was given, so the calls can be nested; the second
  // finds the first one's promise and does nothing. The listener is set before the start so as not
  // to miss it.
  it("starts an instance once", async () => {
    const instance = createInstance();
    let starts = 0;
    instance.on("initialized", () => (starts += 1));
    await waitForI18n(initializeI18n(initializeI18n(instance)));
    expect(starts).toBe(1);
  });
});
