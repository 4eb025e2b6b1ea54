import { type BrowserContext, expect, test as base } from "@playwright/test";

export type PageErrors = {
  /** For a browser context that the journey opens by itself. */
  watch: (context: BrowserContext) => void;
  /** For errors that the journey provokes. Each must come, as often as it likes. */
  expect: (...patterns: RegExp[]) => void;
  /** For when the servers go away under the page. */
  stop: () => void;
};

/** The page can only ask whether it has a bridge, and browsers report every "no" as an error. */
const NO_BRIDGE = / 404 .*\/drav\/health\)$/;

function createPageErrors() {
  const errors: string[] = [];
  const expected: RegExp[] = [];
  let isStopped = false;
  const note = (error: string) => {
    if (!isStopped && !NO_BRIDGE.test(error)) errors.push(error);
  };
  const pageErrors: PageErrors = {
    watch(context) {
      context.on("weberror", (webError) => note(String(webError.error())));
      context.on("console", (message) => {
        if (message.type() === "error") note(`${message.text()} (${message.location().url})`);
      });
    },
    expect: (...patterns) => expected.push(...patterns),
    stop() {
      isStopped = true;
    },
  };
  const findUnexpected = () =>
    errors.filter((error) => !expected.some((pattern) => pattern.test(error)));
  const findMissing = () =>
    expected.filter((pattern) => !errors.some((error) => pattern.test(error)));
  return { pageErrors, findUnexpected, findMissing };
}

/** A route may still be fetching when its page closes; what it then meets is no error of the page. */
export async function endRoutes(context: BrowserContext) {
  const routed = [context, ...context.pages()];
  await Promise.all(routed.map((one) => one.unrouteAll({ behavior: "ignoreErrors" })));
}

/** A Playwright test that fails on any error of its pages and on any in their consoles. */
export const test = base.extend<{ pageErrors: PageErrors }>({
  pageErrors: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from this pattern.
    async ({}, provide) => {
      const { pageErrors, findUnexpected, findMissing } = createPageErrors();
      await provide(pageErrors);
      expect(findUnexpected(), "errors of the page").toEqual([]);
      expect(findMissing(), "errors that did not come").toEqual([]);
    },
    { auto: true },
  ],
  context: async ({ context, pageErrors }, provide) => {
    pageErrors.watch(context);
    await provide(context);
    await endRoutes(context);
  },
});
