import type { SettingsSchema } from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";

/**
 * Refuses a number that is too small, or no exact whole one where the schema wants that: no agent could
 * start with it.
 */
export function checkWholeNumbers({ sections }: SettingsSchema, settings: unknown): void {
  for (const { key, label, value_type } of sections.flatMap(({ fields }) => fields)) {
    if (value_type !== "integer") continue;
    const value = key
      .split(".")
      .reduce<unknown>((part, name) => (isRecord(part) ? part[name] : undefined), settings);
    // Only retries can be done without.
    const least = key === "llm.num_retries" ? 0 : 1;
    if (typeof value !== "number" || (Number.isSafeInteger(value) && value >= least)) continue;
    throw new ApiError(422, `${label} must be a whole number from ${least}, and not ${value}.`);
  }
}
