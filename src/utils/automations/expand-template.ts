import { getOwn } from "#/utils/data/get-own.ts";
import { isRecord } from "#/utils/data/is-record.ts";

const PLACEHOLDER = /\{\{([A-Za-z0-9_]+(?:\.[A-Za-z0-9_]+)*)\}\}/;

/** The context has a member for the first name of each placeholder. */
type TemplateContext = Readonly<Record<string, unknown>>;

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value));

/** What can be sent as it is. */
function isJsonLike(value: unknown): boolean {
  if (value === null || ["string", "number", "boolean"].includes(typeof value)) return true;
  if (Array.isArray(value)) return value.every(isJsonLike);
  return isPlainRecord(value) && Object.values(value).every(isJsonLike);
}

const readPath = (context: unknown, path: string): unknown =>
  path
    .split(".")
    .reduce((value, name) => (isRecord(value) ? getOwn(value, name) : undefined), context);

function toTemplateText(value: unknown): string {
  if (typeof value === "string") return value;
  if (typeof value === "number" || typeof value === "boolean") return String(value);
  return Array.isArray(value) ? value.map(toTemplateText).filter(Boolean).join(", ") : "";
}

export const expandTemplateText = (template: string, context: TemplateContext): string =>
  template.replace(new RegExp(PLACEHOLDER, "g"), (_, path: string) =>
    toTemplateText(readPath(context, path)),
  );

/** A template that is nothing but a placeholder keeps the kind of its value, such as a number. */
export function expandTemplateValue(template: string, context: TemplateContext): unknown {
  const [whole, path] = PLACEHOLDER.exec(template) ?? [];
  if (path === undefined || whole !== template) return expandTemplateText(template, context);
  const value = readPath(context, path);
  return isJsonLike(value) ? value : toTemplateText(value);
}
