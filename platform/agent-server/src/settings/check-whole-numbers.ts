import type { SettingsSchema } from "@velquin/agent-server-client";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";

/** Refuses a number that is no exact whole one where the schema wants that: no agent could start with it. */
export function checkWholeNumbers({ sections }: SettingsSchema, settings: unknown): void {
  for (const { key, label, value_type } of sections.flatMap(({ fields }) => fields)) {
    if (value_type !== "integer") continue;
    const value = key
      .split(".")
      .reduce<unknown>((part, name) => (isRecord(part) ? part[name] : undefined), settings);
    if (typeof value !== "number" || Number.isSafeInteger(value)) continue;
    throw new ApiError(422, `${label} must be a whole number, and not ${value}.`);
  }
}
