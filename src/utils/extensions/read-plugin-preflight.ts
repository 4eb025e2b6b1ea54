import * as z from "zod/mini";
import type { CronTrigger, PluginSpecPreflight } from "#/types/automation.ts";
import {
  filledText,
  listOf,
  orNull,
  orUndefined,
  recordOf,
} from "#/utils/data/tolerant-schemas.ts";

export type PluginValue = string | number | boolean;

/** A value that the program of a plugin takes. */
export type PluginSchemaField = {
  key: string;
  type: "string" | "integer" | "number" | "boolean";
  label: string;
  helpText?: string | undefined;
  isRequired: boolean;
  defaultValue?: PluginValue | undefined;
  /** The only values that it takes. */
  choices?: PluginValue[] | undefined;
  isMultiline: boolean;
};

export type PluginPreflight = {
  name: string | null;
  description: string | null;
  resolvedRef: string | null;
  fields: PluginSchemaField[];
  suggestedTrigger:
    (Required<Pick<CronTrigger, "type" | "schedule">> & { timezone: string }) | null;
};

const text = orNull(filledText);
const value = z.union([z.string(), z.number(), z.boolean()]);

const propertySchema = z.object({
  type: z.catch(z.enum(["string", "integer", "number", "boolean"]), "string"),
  title: orUndefined(z.string()),
  description: orUndefined(z.string()),
  default: orUndefined(value),
  enum: orUndefined(listOf(value)),
  format: orUndefined(z.string()),
  "ui:widget": orUndefined(z.string()),
});

/** A field could not show another one. */
const fits = ({ type, default: value, enum: choices }: z.output<typeof propertySchema>) =>
  choices?.length
    ? choices.includes(value ?? "")
    : typeof value === (type === "integer" ? "number" : type);

const preflightSchema = z.object({
  manifest: orUndefined(
    z.object({
      name: text,
      description: text,
      config_schema: orUndefined(
        z.object({
          properties: orUndefined(recordOf(propertySchema)),
          required: orUndefined(listOf(z.string())),
        }),
      ),
    }),
  ),
  resolved_ref: text,
  suggested_trigger: orNull(
    z.object({
      type: z.literal("cron"),
      schedule: z.catch(z.string(), ""),
      timezone: z.catch(filledText, "UTC"),
    }),
  ),
});

/** Anybody may have written the plugin: what is no text, number or list where one belongs is left out. */
export function readPluginPreflight(answer: PluginSpecPreflight): PluginPreflight | null {
  const { success, data } = preflightSchema.safeParse(answer);
  if (!success) return null;
  const { manifest, resolved_ref, suggested_trigger } = data;
  const { properties = {}, required = [] } = manifest?.config_schema ?? {};
  return {
    name: manifest?.name ?? null,
    description: manifest?.description ?? null,
    resolvedRef: resolved_ref,
    suggestedTrigger: suggested_trigger,
    fields: Object.entries(properties).map(([key, property]) => ({
      key,
      type: property.type,
      label: property.title || key,
      helpText: property.description,
      isRequired: required.includes(key),
      defaultValue: fits(property) ? property.default : undefined,
      choices: property.enum?.length ? property.enum : undefined,
      isMultiline: property.format === "textarea" || property["ui:widget"] === "textarea",
    })),
  };
}
