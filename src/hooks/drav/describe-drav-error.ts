import type { TFunction } from "i18next";
import { DravAttachError } from "#/api/drav/connect-session.ts";
import { getDravErrorMessage } from "#/api/drav/drav-error-message.ts";
import { I18nKey } from "#/i18n/declaration.ts";

/** No agent or session has come of it. */
export class DravCreateError extends Error {
  override readonly name = "DravCreateError";
  readonly fallbackKey: I18nKey;

  constructor(cause: unknown, fallbackKey: I18nKey) {
    super(getDravErrorMessage(cause) ?? "", { cause });
    this.fallbackKey = fallbackKey;
  }
}

/** The session has been created and goes on, but can't be reached. */
export class DravLaunchConnectError extends Error {
  override readonly name = "DravLaunchConnectError";
  readonly sessionId: string;

  constructor(cause: unknown, sessionId: string) {
    super(cause instanceof Error ? cause.message : String(cause), { cause });
    this.sessionId = sessionId;
  }
}

const ATTACH_ERROR_KEYS = {
  refused: I18nKey.DO_AGENTS$ERROR_REFUSED,
  "not-velquin": I18nKey.DO_AGENTS$ERROR_NOT_VELQUIN,
};

/** One sentence for whatever failed on the way to a session. */
export function describeDravError(error: unknown, t: TFunction): string {
  if (error instanceof DravCreateError) return error.message || t(error.fallbackKey);
  const failure = error instanceof DravLaunchConnectError ? error.cause : error;
  if (failure instanceof DravAttachError) return t(ATTACH_ERROR_KEYS[failure.reason]);
  return getDravErrorMessage(failure) ?? t(I18nKey.BACKEND$DIGITALOCEAN_ATTACH_FAILED);
}
