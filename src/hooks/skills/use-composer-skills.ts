/*
 * Loads the skills for the message composer from one of two sources. An open conversation on a
 * backend with sandboxes is asked for its own skills; otherwise they depend on the selected
 * workspace folder, if there is one. One flag chooses both the cache key and the request, so the
 * answers of the two sources never share an entry.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { SkillsService } from "#/api/skills/skills-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";

/** What the agent of the open conversation, or of the next one, can know. */
export function useComposerSkills() {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  const inSandbox = offers(backend, "sandboxes") && conversationId !== null;
  const folder = record?.selected_workspace ?? null;
  // A sandbox is asked only while it is "RUNNING"; the other source needn't wait for the record.
  // When the record brings a folder, the key changes and the skills are read for that folder.
  return useQuery({
    queryKey: inSandbox
      ? ["conversation", conversationId, "skills"]
      : ["skills", folder, backend.id, orgId],
    queryFn: () => {
      const service = connect(active, SkillsService);
      return inSandbox
        ? service.getConversationSkills(conversationId)
        : service.getSkills(folder ?? undefined);
    },
    enabled: !inSandbox || record?.sandbox_status === "RUNNING",
    staleTime: 600_000,
    refetchOnWindowFocus: false,
    retry: shouldRetryTransientError,
    // Messages can be written without them, and the dialog that lists them says so itself.
    meta: { disableToast: true },
  });
}
