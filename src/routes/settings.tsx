import { type ClientLoaderFunctionArgs, redirect } from "react-router";
import { configOptions } from "#/hooks/settings/use-config.ts";
import { queryClient } from "#/query-client-config.ts";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";

export { SettingsScreen as default } from "#/components/features/settings/settings-screen.tsx";

/** A deployment can keep the choice of language models to itself. */
export async function clientLoader({ url }: ClientLoaderFunctionArgs) {
  if (url.pathname !== buildAgentTavrelPath("/settings/llm")) return null;
  // Without an answer, the gate around the pages tells the user what is wrong.
  const config = await queryClient.fetchQuery(configOptions).catch(() => null);
  return config?.feature_flags.hide_llm_settings ? redirect("/settings/app") : null;
}
