import { ApiError } from "../../server-kit/src/http/route.ts";

/** As the API tells it: only the message is for people. */
export const refuse = (status: number, message: string, code = "refused") =>
  new ApiError(status, message, { error: { code, message } });
