export type ResolvedConversationTitle = { title: string; pending: boolean };

export function useConversationTitleResolver(): (
  id: string,
  fallback?: string | null,
) => ResolvedConversationTitle {
  return (_id, fallback) => ({ title: fallback ?? "", pending: false });
}
