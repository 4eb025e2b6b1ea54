import { useQueryClient } from "@tanstack/react-query";
import type { LlmConfig } from "@velquin/agent-server-client";
import { useState } from "react";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/profiles-service.ts";
import { refreshAfterLlmProfileChange } from "#/hooks/llm-profiles/refresh-after-llm-profile-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { isSaved, storeLlmProfile, type StoredLlmProfile } from "./store-llm-profile.ts";

/** Saves the profile of an editor. After a failure, the next try goes on where this one has stopped. */
export function useStoreLlmProfile(
  environment: ActiveBackend,
  initialName: string | null,
  onNamed: (name: string, previousName: string | null) => void,
) {
  const queryClient = useQueryClient();
  const [phase, setPhase] = useState<"idle" | "validating" | "saving">("idle");
  const [stored, setStored] = useState<StoredLlmProfile>({
    name: initialName,
    requestedName: null,
    config: null,
    isActive: false,
  });

  /** Tries the model out. Fails with the server's words when it doesn't answer. */
  async function validate(name: string, llm: LlmConfig) {
    if (isSaved({ stored, llm })) return;
    setPhase("validating");
    try {
      const request = { llm, include_secrets: true };
      const verdict = await connect(environment, ProfilesService).validateProfile(name, request);
      if (verdict?.valid !== false) return;
      const refusal = new Error(verdict.error.message || i18n.t(I18nKey.ERROR$GENERIC));
      // As an answer: else a provider that speaks of its network would pass for a lost backend.
      throw Object.assign(refusal, { response: verdict.error });
    } finally {
      setPhase("idle");
    }
  }

  async function store(name: string, llm: LlmConfig) {
    let previousName = stored.name;
    function handleStored(next: StoredLlmProfile) {
      setStored(next);
      if (next.name === null || next.name === previousName) return;
      onNamed(next.name, previousName);
      previousName = next.name;
    }
    setPhase("saving");
    try {
      const step = { queryClient, environment, name, llm, stored, onStored: handleStored };
      await storeLlmProfile(step);
      await refreshAfterLlmProfileChange(queryClient);
    } catch (error) {
      console.error("Failed to save profile:", error);
      void refreshAfterLlmProfileChange(queryClient);
      throw error;
    } finally {
      setPhase("idle");
    }
  }

  return { stored, phase, validate, store };
}
