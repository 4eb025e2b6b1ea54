/*
 * Runs two saves of different length, the longer of which fails, and checks that the wait outlasts
 * both.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { SWITCH_LLM_PROFILE_MUTATION_KEY } from "#/hooks/llm-profiles/use-switch-llm-profile.ts";
import { ACTIVATE_AGENT_PROFILE_MUTATION_KEY } from "#/hooks/query-keys.ts";
import { whenChoicesAreSaved } from "./when-choices-are-saved.ts";

test("a start waits for all choices, also for one that fails", async () => {
  const queryClient = new QueryClient();
  const order: string[] = [];
  const save = (mutationKey: readonly string[], milliseconds: number, error?: Error) =>
    queryClient
      .getMutationCache()
      .build(queryClient, {
        mutationKey,
        // The key is noted before the error is thrown, so the failing save shows up in the order
        // too.
        async mutationFn() {
          await new Promise((resolve) => setTimeout(resolve, milliseconds));
          order.push(...mutationKey);
          if (error) throw error;
        },
      })
      .execute(undefined);
  void save(SWITCH_LLM_PROFILE_MUTATION_KEY, 5);
  // The refusal is caught here, as an unhandled rejection would fail the run.
  save(ACTIVATE_AGENT_PROFILE_MUTATION_KEY, 20, new Error("Refused")).catch(() => {});
  await whenChoicesAreSaved(queryClient);
  // By now nothing is being saved, and the call must return without waiting for an event.
  await whenChoicesAreSaved(queryClient);
  expect(order).toEqual(["switch-llm-profile", "activate-agent-profile"]);
});
