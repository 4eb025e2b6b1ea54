import type { z } from "zod";
import { ApiError, type ApiRequest } from "../../server-kit/src/http/route.ts";
import { isTooDeep } from "../../server-kit/src/json/is-too-deep.ts";
import type { ValidationError } from "./store/keep-drafts.ts";

/** Such as "repos[0].url". */
const nameOf = (path: PropertyKey[]): string =>
  path.reduce<string>((before, part) => {
    if (typeof part === "number") return `${before}[${part}]`;
    return before ? `${before}.${String(part)}` : String(part);
  }, "");

/** Users and agents read these. Other problems are told well enough by the library. */
const inWords: z.core.$ZodErrorMap = (issue) => {
  const name = `"${nameOf(issue.path ?? []) || "body"}"`;
  const missing = `${name} is missing.`;
  if (issue.code === "invalid_type") return issue.input === undefined ? missing : undefined;
  if (issue.origin !== "string") return undefined;
  if (issue.code === "too_big") return `${name} may have at most ${issue.maximum} characters.`;
  if (issue.code !== "too_small") return undefined;
  return issue.minimum === 1 ? missing : `${name} needs at least ${issue.minimum} characters.`;
};

export const check = <Schema extends z.ZodType>(schema: Schema, value: unknown) =>
  schema.safeParse(value, { error: inWords });

/** The problems of a value by their paths in it. */
export const problemsOf = (error: z.ZodError): ValidationError[] =>
  error.issues.map(({ path, message }) => ({
    field: nameOf(path) || null,
    code: "value_error",
    message,
  }));

export const refuse = (errors: ValidationError[]) =>
  new ApiError(422, errors.map(({ message }) => message).join(" "), { errors });

/** Refuses the body by telling the problem of each field. */
export async function readChecked<Schema extends z.ZodType>(
  request: Pick<ApiRequest, "json">,
  schema: Schema,
): Promise<z.output<Schema>> {
  const body = await request.json();
  // The database can't look into such a record, and would refuse every list that has it.
  if (isTooDeep(body)) throw new ApiError(422, "The body is nested too deeply.");
  const parsed = check(schema, body);
  if (!parsed.success) throw refuse(problemsOf(parsed.error));
  return parsed.data;
}
