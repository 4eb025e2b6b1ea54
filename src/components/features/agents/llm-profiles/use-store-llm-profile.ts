import { useQueryClient } from "@tanstack/react-query";
import type { LlmConfig, LlmProfile } from "@velquin/agent-server-client";
import { useState } from "react";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { assertLlmAnswers } from "#/hooks/llm-profiles/assert-llm-answers.ts";
import { refreshAfterLlmProfileChange } from "#/hooks/llm-profiles/refresh-after-llm-profile-change.ts";
import { isSaved, storeLlmProfile, type StoredLlmProfile } from "./store-llm-profile.ts";

/** Saves the profile of an editor. After a failure, the next try goes on where this one has stopped. */
export function useStoreLlmProfile(
  environment: ActiveBackend,
  opened: LlmProfile | null,
  onNamed: (name: string, previousName: string | null) => void,
) {
  const queryClient = useQueryClient();
  const [phase, setPhase] = useState<"idle" | "validating" | "saving">("idle");
  const [base, setBase] = useState<LlmConfig>(opened?.config ?? {});
  const [stored, setStored] = useState<StoredLlmProfile>({
    name: opened?.name ?? null,
    requestedName: null,
    config: null,
    isActive: false,
  });

  /**
   * The configuration to which the changes are added. Read anew until this editor has saved: else it
   * would bring back a key that has been replaced elsewhere since.
   */
  async function readBase(): Promise<LlmConfig> {
    if (!stored.name || stored.config) return base;
    setPhase("validating");
    try {
      const profiles = connect(environment, ProfilesService);
      const { profiles: listed } = await profiles.listProfiles();
      // Gone, or renamed by a try whose answer got lost.
      if (!listed.some(({ name }) => name === stored.name)) return base;
      const { config } = await profiles.getProfile(stored.name, "encrypted");
      setBase(config);
      return config;
    } finally {
      setPhase("idle");
    }
  }

  async function validate(name: string, llm: LlmConfig) {
    if (isSaved({ stored, llm })) return;
    setPhase("validating");
    try {
      await assertLlmAnswers(environment, name, llm);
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

  return { stored, phase, readBase, validate, store };
}
