import { useQuery } from "@tanstack/react-query";
import type { Additions } from "./use-additions.ts";

/**
 * What the conversation had when the dialog opened. Without an answer it counts as nothing: the server
 * decides whether it takes something twice.
 */
export function usePresentAdditions<Present>(
  { conversationId, runtime }: Additions,
  section: string,
  read: () => Promise<Present>,
) {
  const { data } = useQuery({
    queryKey: ["conversation-additions", conversationId, runtime.conversationUrl, section],
    queryFn: read,
    gcTime: 0,
    retry: false,
    refetchOnWindowFocus: false,
    meta: { disableToast: true },
  });
  return data;
}
