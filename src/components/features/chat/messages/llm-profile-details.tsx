/*
 * Lists the model, base address and key state of a saved profile as lines of text under its name.
 * Of the key it shows only whether one is set.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { formatModelDisplayName } from "#/utils/profiles/model-id.ts";
import { useExpansionKey } from "../steps/expansion.ts";
import { NamedDetails } from "./named-details.tsx";

const NOT_SET = "—";

/** A saved profile by its name, which opens to show what it stands for. */
export function LlmProfileDetails({
  profile: { name, model, base_url, api_key_set },
  entryId,
}: {
  profile: LlmProfileSummary;
  /** The note that lists the profile. */
  entryId: string;
}) {
  const freeModels = useFreeModels();
  // The labels are padded to ten characters so that the values line up: "base_url:" has nine and
  // gets one space, "model:" has six and gets four. An empty base_url also shows the dash.
  const fields = [
    ["model:", formatModelDisplayName(model, freeModels) ?? NOT_SET],
    ["base_url:", base_url || NOT_SET],
    ["api_key:", api_key_set ? "set" : "not set"],
  ] as const;
  return (
    <NamedDetails
      name={name}
      label={`Toggle details for ${name}`}
      expansionKey={useExpansionKey(`profile-${entryId}-${name}`)}
    >
      <pre className="text-muted overflow-x-auto font-mono text-xs">
        {fields.map(([label, value]) => `${label.padEnd(10)}${value}`).join("\n")}
      </pre>
    </NamedDetails>
  );
}
