import { useQuery } from "@tanstack/react-query";
import { LlmBalanceService } from "#/api/llm-balance-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/** What is left of the user's account with the model's provider. Read again only on request. */
export function useLlmBalance(conversationId: string | undefined) {
  const { backend } = useActiveBackend();
  return useQuery({
    queryKey: ["llm-balance", backend.id, conversationId],
    queryFn: () => LlmBalanceService.getBalance(),
    enabled: backend.kind !== "cloud" && Boolean(conversationId),
    staleTime: Infinity,
    gcTime: 5 * 60_000,
    retry: false,
    refetchOnWindowFocus: false,
  });
}
