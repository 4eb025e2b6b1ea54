import type { z } from "zod";
import { ApiError, type ApiRequest } from "../../server-kit/src/http/route.ts";
import { isTooDeep } from "../../server-kit/src/json/is-too-deep.ts";
import type { ValidationError } from "./store/keep-drafts.ts";

/** Users and agents read these. Other problems are told well enough by the library. */
const inWords: z.core.$ZodErrorMap = (issue) => {
  const name = `"${String(issue.path?.at(-1) ?? "body")}"`;
  const isEmptyText =
    issue.code === "too_small" && issue.origin === "string" && issue.minimum === 1;
  if (isEmptyText || (issue.code === "invalid_type" && issue.input === undefined)) {
    return `${name} is missing.`;
  }
  if (issue.code === "too_small" && issue.origin === "string") {
    return `${name} needs at least ${issue.minimum} characters.`;
  }
  if (issue.code === "too_big" && issue.origin === "string") {
    return `${name} may have at most ${issue.maximum} characters.`;
  }
};

export const check = <Schema extends z.ZodType>(schema: Schema, value: unknown) =>
  schema.safeParse(value, { error: inWords });

/** The problems of a value by their paths in it, such as "repos[0].url". */
export const problemsOf = (error: z.ZodError): ValidationError[] =>
  error.issues.map(({ path, message }) => ({
    field:
      path.reduce<string>((before, part) => {
        if (typeof part === "number") return `${before}[${part}]`;
        return before ? `${before}.${String(part)}` : String(part);
      }, "") || null,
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
