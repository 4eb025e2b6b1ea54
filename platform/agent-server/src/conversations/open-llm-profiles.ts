import type { ModelAccess } from "../models/model-access.ts";
import type { AgentSession, LlmProfiles } from "../agent/agent-session.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { RecordKeeper } from "./conversation-record.ts";
import { currentRoute } from "./current-route.ts";

/** The LLM profiles as the agent of a conversation may use them. */
export function openLlmProfiles(
  conversation: RecordKeeper,
  profile: AgentSession["profile"],
  { settings }: ConversationContext,
): LlmProfiles {
  return {
    all: () => settings.llmProfileNames(),
    available: () => availableLlmProfiles(profile, settings),
    access: (llm) => settings.modelAccess(llm),
    router: () => settings.modelRouter(profile?.meta_profile_ref ?? null),
    switchTo(name) {
      const { router, info } = conversation.record;
      if (router.selection.mode === "manual") {
        throw new Error("The user has chosen the model of this conversation, and can change it.");
      }
      // One that can't be asked would end the work.
      settings.modelAccess(name);
      const model = settings.modelName(name);
      const others = router.routes.filter((route) => route.name !== name);
      conversation.change({
        router: {
          ...router,
          routes: [...others, { name, profile_name: name, model }],
          last_route_name: name,
        },
        info: { agent: { ...info.agent, llm: { model } } },
      });
      return model;
    },
  };
}

/** The names of those that a conversation with this agent may switch to. */
export function availableLlmProfiles(
  profile: AgentSession["profile"],
  settings: ConversationContext["settings"],
): string[] {
  const names = settings.llmProfileNames();
  if (!profile) return [];
  const { available_llm_profile_refs: available, llm_profile_ref } = profile;
  if (available === "all") return names;
  return names.filter((name) => name === llm_profile_ref || available.includes(name));
}

/** The model that a conversation runs on now. Null for one that is only rehearsed. */
export function modelOf(
  { record: { request, router, info } }: RecordKeeper,
  profile: AgentSession["profile"],
  { settings }: ConversationContext,
): ModelAccess | null {
  const route = currentRoute(router);
  if (route) return settings.modelAccess(route.profile_name);
  if ("agent" in request) return settings.modelAccess(request.agent.llm);
  if (info.agent.kind === "ACPAgent") return null;
  const selected = request.agent_launch_additions?.selected_llm_profile_ref;
  return settings.modelAccess(selected || settings.llmOfAgent(profile?.llm_profile_ref ?? ""));
}
