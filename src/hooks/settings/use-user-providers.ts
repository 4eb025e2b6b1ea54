import { useMemo } from "react";
import { convertRawProvidersToList } from "#/utils/git/convert-raw-providers-to-list.ts";
import { useSettings } from "./use-settings.ts";

/** The git hosts that the user has stored a token for. */
export function useUserProviders() {
  const { data, isLoading } = useSettings();
  const tokensSet = data?.provider_tokens_set;
  const providers = useMemo(() => convertRawProvidersToList(tokensSet), [tokensSet]);
  return { providers, isLoadingSettings: isLoading };
}
