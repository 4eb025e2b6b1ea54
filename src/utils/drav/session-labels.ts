import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";

/** Always looked up with a count, by which the language picks one of its forms. */
export const SESSION_COUNT_I18N_KEY = "DO_AGENTS$SESSION_COUNT";

const joinParts = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(" · ");

/** The signed-in account: whose team it is, and by whom. */
export function connectionLabel(connection: {
  teamName?: string | null;
  label: string;
  email?: string | null;
}): string {
  return joinParts(connection.teamName ?? connection.label, connection.email);
}

export const shortSessionId = (session: { session_id: string }): string =>
  session.session_id.slice(0, 8);

export const agentLabel = (config: { id: string; name?: string | null }): string =>
  config.name?.trim() || config.id;

/** Also the name of the backend that a connected session becomes. */
export function getSessionDisplayName(
  session: { session_id: string; name?: string | null },
  t: TFunction,
): string {
  return (
    session.name?.trim() ||
    t(I18nKey.DO_AGENTS$SESSION_NAME_FALLBACK, { id: shortSessionId(session) })
  );
}
