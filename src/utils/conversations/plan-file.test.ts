/*
 * Covers the path of the plan, the names that pass for one, and the search for its writer.
 */
import { expect, test } from "vitest";
import { buildPlanPath, findPlannerConversationId, isPlanFilePath } from "./plan-file.ts";

test("knows the plan and who writes it", () => {
  expect(buildPlanPath("/app//")).toBe("/app/.agents_tmp/PLAN.md");
  for (const path of ["Plan.md", "/app/.agents_tmp/PLAN.md", "C:\\app\\plan.MD"]) {
    expect(isPlanFilePath(path)).toBe(true);
  }
  for (const path of ["", null, "MY-PLAN.md", "PLAN.md.bak", "PLAN.md/a"]) {
    expect(isPlanFilePath(path)).toBe(false);
  }
  // A gap in the list and a conversation without tags must be stepped over, not throw.
  const conversations = [null, { id: "1", tags: null }, { id: "2", tags: { plannerparent: "0" } }];
  expect(findPlannerConversationId(conversations, "0")).toBe("2");
  expect(findPlannerConversationId(conversations, undefined)).toBeNull();
});
