import type { z } from "zod";
import { ApiError, type ApiRequest } from "../../server-kit/src/http/route.ts";
import type { ValidationError } from "./store/keep-drafts.ts";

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
  const parsed = schema.safeParse(await request.json());
  if (!parsed.success) throw refuse(problemsOf(parsed.error));
  return parsed.data;
}
