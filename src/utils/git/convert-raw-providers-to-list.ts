import { isProvider, type Provider } from "#/constants/provider-options.ts";

/** The git hosts that the user has stored a token for. */
export function convertRawProvidersToList(
  tokensSet: Record<string, string | null> | undefined,
): Provider[] {
  return Object.keys(tokensSet ?? {}).filter(isProvider);
}
