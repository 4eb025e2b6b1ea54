import type { Page } from "playwright-core";

/**
 * Runs a function in the page, but in a world of its own, where the page can't put anything in the
 * place of what the browser brings along. So what the function cuts off never gets here.
 */
export async function askPage<Input, Answer>(
  page: Page,
  ask: (input: Input) => Answer,
  input: Input,
): Promise<Answer> {
  const session = await page.context().newCDPSession(page);
  try {
    const { frameTree } = await session.send("Page.getFrameTree");
    const { executionContextId: contextId } = await session.send("Page.createIsolatedWorld", {
      frameId: frameTree.frame.id,
    });
    const { result, exceptionDetails } = await session.send("Runtime.evaluate", {
      expression: `(${String(ask)})(${JSON.stringify(input)})`,
      contextId,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error("The page can't be read.");
    return result.value as Answer;
  } finally {
    await session.detach().catch(() => {});
  }
}
