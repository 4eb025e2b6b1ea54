/*
 * Checks a JSON body against a zod schema: callers get the parsed output, and a mismatch becomes a
 * 400.
 */
import { z } from "zod";
import { ApiError, type ApiRequest } from "./route.ts";

export async function readBody<Schema extends z.ZodType>(
  request: Pick<ApiRequest, "json">,
  schema: Schema,
): Promise<z.output<Schema>> {
  const parsed = schema.safeParse(await request.json());
  if (!parsed.success) throw new ApiError(400, z.prettifyError(parsed.error));
  return parsed.data;
}
