import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/** An agent server takes none. Launch links may hold anything in their place. */
export function hasPluginParameters(plugins: LaunchPlugin[] | null | undefined): boolean {
  return (plugins ?? []).some(({ parameters }: { parameters?: unknown }) =>
    isRecord(parameters) ? Object.keys(parameters).length > 0 : parameters != null,
  );
}
