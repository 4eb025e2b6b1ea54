import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { isSdkHttpError, isSdkHttpStatusError } from "./sdk-http-error.ts";
import { getUserFacingConnectionErrorMessage } from "./user-facing-error.ts";

/** The agent server's detail beside an exception: it says nothing that the exception doesn't. */
const AGENT_SERVER_GENERIC_DETAIL = "Internal Server Error";

/** What the server answered with its refusal, parsed. Nothing when it never answered. */
export function getApiErrorBody(error: unknown): unknown {
  return isRecord(error) ? error.response : undefined;
}

type FieldMessage<Message> = { field: unknown; message: Message };

/** The fields are only named where there are several. */
function joinFieldMessages(entries: FieldMessage<unknown>[]): string | null {
  const told = entries.filter((entry): entry is FieldMessage<string> =>
    isFilledText(entry.message),
  );
  if (told.length < 2) return told[0]?.message ?? null;
  return told
    .map(({ field, message }) => (isFilledText(field) ? `${field}: ${message}` : message))
    .join("; ");
}

/** Where a value stands in the request, as keys and positions: the last key is its field. */
function getValidationField(location: unknown): unknown {
  if (!Array.isArray(location)) return undefined;
  return location.findLast((segment) => typeof segment === "string");
}

function getValidationDetailMessage(detail: unknown): string | null {
  if (!Array.isArray(detail)) return null;
  return joinFieldMessages(
    detail.filter(isRecord).map(({ loc, msg }) => ({
      field: getValidationField(loc),
      message: msg,
    })),
  );
}

/** Of a list that stands beside the detail, or in it. */
function getErrorListMessage(holder: unknown): string | null {
  if (!isRecord(holder) || !Array.isArray(holder.errors)) return null;
  return joinFieldMessages(
    holder.errors.filter(isRecord).map(({ field, message }) => ({ field, message })),
  );
}

function describeDetail(detail: unknown): unknown {
  if (typeof detail === "string") return detail;
  return (
    getValidationDetailMessage(detail) ??
    getErrorListMessage(detail) ??
    (isRecord(detail) ? detail.message : null)
  );
}

/** The server's own words, the most telling first. */
function describeBody(body: unknown): string | undefined {
  if (!isRecord(body)) return undefined;
  const { message, exception, error } = body;
  const detail = describeDetail(body.detail);
  const words =
    detail === AGENT_SERVER_GENERIC_DETAIL
      ? [message, exception, detail, error]
      : [message, detail, exception, error];
  return [...words, getErrorListMessage(body)].find(isFilledText);
}

/** One sentence for a call that failed. */
export function getApiErrorMessage(error: unknown, fallback: string): string {
  const answer = describeBody(getApiErrorBody(error));
  if (answer) return answer;
  // Its own message is for developers: "HTTP 500".
  if (isSdkHttpError(error)) return fallback;
  return (error instanceof Error && error.message) || fallback;
}

/** The server's own words where they tell what the user has to put right first. Else empty. */
export const getRefusalMessage = (error: unknown): string =>
  isSdkHttpStatusError(error, 422) ? getApiErrorMessage(error, "") : "";

/** What the page reports of a failed query or mutation. Empty when nothing is known. */
export function retrieveHttpErrorMessage(error: unknown): string {
  if (isSdkHttpError(error)) return getApiErrorMessage(error, "");
  return getUserFacingConnectionErrorMessage(error) ?? "";
}

/** Whether a server answered at all. */
export function hasApiErrorResponse(error: unknown): boolean {
  return isSdkHttpError(error) || getApiErrorBody(error) != null;
}

/** Like `getApiErrorMessage`, but a connection that failed is put in words that help. */
export function getRequestErrorMessage(error: unknown, fallback: string): string {
  if (hasApiErrorResponse(error)) return getApiErrorMessage(error, fallback);
  return getUserFacingConnectionErrorMessage(error) ?? fallback;
}
