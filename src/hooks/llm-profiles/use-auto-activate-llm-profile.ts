import type { LlmProfileList } from "@velquin/agent-server-client";
import { useEffect, useRef } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useActivateLlmProfile } from "./use-activate-llm-profile.ts";
import { useLlmProfiles } from "./use-llm-profiles.ts";

/** None when one is active already. The list may still name one that was deleted. */
function findProfileToActivate({ profiles, active_profile }: LlmProfileList): string | undefined {
  if (profiles.some(({ name }) => name === active_profile)) return undefined;
  return (profiles.find(({ api_key_set }) => api_key_set) ?? profiles[0])?.name;
}

/** Keeps an agent server that has LLM profiles from running without an active one. */
export function useAutoActivateLlmProfile(): void {
  const { backend } = useActiveBackend();
  const { data: list } = useLlmProfiles();
  const { mutate: activate, isPending } = useActivateLlmProfile();
  /** A refusal would else be answered with the same request for ever. */
  const lastTried = useRef({ backendId: "", name: "" });
  const candidate = list && findProfileToActivate(list);

  useEffect(() => {
    if (lastTried.current.backendId !== backend.id) {
      lastTried.current = { backendId: backend.id, name: "" };
    }
    if (!offers(backend, "profilesOnly") || !list || isPending) return;
    if (candidate && candidate !== lastTried.current.name) activate(candidate);
    lastTried.current.name = candidate ?? "";
  }, [backend, list, candidate, isPending, activate]);
}
