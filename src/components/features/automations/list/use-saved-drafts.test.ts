// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { openTestAutomations } from "#/api/automation-service/open-test-automations.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useSavedDrafts } from "./use-saved-drafts.ts";

test("a factory lists no drafts, also after the page that lists them all", async () => {
  await openTestAutomations();
  const draft = { name: "Half", prompt: "Sum up" };
  // The draft exists before anything renders, so there is one to be listed by mistake.
  await AutomationService.createServerDraft({ endpoint: "/v1/preset/prompt", draft });
  const { result } = renderTestHook(() => ({
    all: useSavedDrafts("", { enabled: true }),
    inFactory: useSavedDrafts("", { enabled: false }),
  }));
  // The enabled list has to arrive first: until then, an empty list in the factory would prove
  // nothing, as no draft had been read at all.
  await vi.waitFor(() => expect(result.current.all.drafts).toHaveLength(1));
  expect(result.current.inFactory).toMatchObject({ drafts: [], isEmpty: true, isLoading: false });
});
