import { type BrowserContext, expect, test as base } from "@playwright/test";

export type PageErrors = {
  /** For a browser context that the journey opens by itself. */
  watch: (context: BrowserContext) => void;
  /** For errors that the journey provokes. Each must come, as often as it likes. */
  expect: (...patterns: RegExp[]) => void;
};

/** A Playwright test that fails on any error of its pages and on any in their consoles. */
export const test = base.extend<{ pageErrors: PageErrors }>({
  pageErrors: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
    async ({}, provide) => {
      const errors: string[] = [];
      const expected: RegExp[] = [];
      await provide({
        watch(context) {
          context.on("weberror", (webError) => errors.push(String(webError.error())));
          context.on("console", (message) => {
            if (message.type() !== "error") return;
            errors.push(`${message.text()} (${message.location().url})`);
          });
        },
        expect: (...patterns) => expected.push(...patterns),
      });
      const isExpected = (error: string) => expected.some((pattern) => pattern.test(error));
      expect(
        errors.filter((error) => !isExpected(error)),
        "errors of the page",
      ).toEqual([]);
      expect(
        expected.filter((pattern) => !errors.some((error) => pattern.test(error))),
        "errors that did not come",
      ).toEqual([]);
    },
    { auto: true },
  ],
  context: async ({ context, pageErrors }, provide) => {
    pageErrors.watch(context);
    await provide(context);
  },
});
