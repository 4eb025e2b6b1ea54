import { toast } from "react-hot-toast";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import {
  getApiErrorMessage,
  getRequestErrorMessage,
  hasApiErrorResponse,
} from "#/utils/errors/api-error-message.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";
import {
  isBackendRequestTimeoutMessage,
  isCorsOrNetworkErrorMessage,
} from "#/utils/errors/user-facing-error.ts";

const READING_TIME_PER_CHARACTER_MS = 90;

export function calculateToastDuration(text: string, minimum = 5000, maximum = 10_000): number {
  return Math.min(Math.max(text.length * READING_TIME_PER_CHARACTER_MS, minimum), maximum);
}

/** Shows the text as it is, and only once where several failures have the same reason. */
export function showErrorToast(text: string): void {
  toast.error(text, {
    id: text,
    duration: calculateToastDuration(text, 4000),
    ariaProps: { role: "alert", "aria-live": "assertive" },
  });
}

/** Puts a failed connection into the user's language. */
export function displayErrorToast(text: string): void {
  if (text === "") showErrorToast(i18n.t(I18nKey.STATUS$ERROR));
  else if (isCorsOrNetworkErrorMessage(text)) showErrorToast(i18n.t(I18nKey.ERROR$CORS_OR_NETWORK));
  else if (isBackendRequestTimeoutMessage(text)) {
    showErrorToast(i18n.t(I18nKey.ERROR$BACKEND_REQUEST_TIMEOUT));
  } else showErrorToast(text);
}

export function displayRequestErrorToast(error: unknown, fallback: string): void {
  // The page's own server answers so, without words for the user, when the backend behind it doesn't.
  const isBackendGone = isSdkHttpStatusError(error, 502);
  const text = isBackendGone ? i18n.t(I18nKey.ERROR$CORS_OR_NETWORK) : fallback;
  // A server that answered may speak of a network, too: its own words stay.
  if (hasApiErrorResponse(error)) showErrorToast(getApiErrorMessage(error, text));
  else displayErrorToast(getRequestErrorMessage(error, text));
}

export function displaySuccessToast(text: string): void {
  toast.success(text, { duration: calculateToastDuration(text) });
}

/** For what was done, but not quite as the user may expect. */
export function displayWarningToast(text: string): void {
  toast(text, { icon: "⚠️", duration: calculateToastDuration(text, 6000) });
}

/** The link leads to a path of the page, unless an action takes its place. */
export function displaySuccessToastWithLink(
  text: string,
  linkLabel: string,
  path: string,
  action?: () => void,
): void {
  const className = "cursor-pointer underline hover:no-underline";
  toast.success(
    ({ id }) => (
      <span>
        {text}{" "}
        {action ? (
          <button
            type="button"
            className={className}
            onClick={() => {
              toast.dismiss(id);
              action();
            }}
          >
            {linkLabel}
          </button>
        ) : (
          <a href={buildAgentTavrelPath(path)} className={className}>
            {linkLabel}
          </a>
        )}
      </span>
    ),
    { duration: calculateToastDuration(`${text} ${linkLabel}`) },
  );
}
