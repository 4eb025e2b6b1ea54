/*
 * Shows a status banner with a title and a description, and nothing to press. The one flag picks
 * both texts together, the error pair for a sandbox that failed and the archived pair otherwise,
 * so the two can't contradict each other. ChatBottomStack renders it in the branch that would
 * otherwise hold the message box.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ChatBanner } from "./chat-banner.tsx";

/** Takes the composer's place: the conversation can only be read. */
export function SandboxUnavailableNotice({ hasFailed }: { hasFailed: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ChatBanner role="status" testId="sandbox-unavailable">
      <p className="font-medium">
        {t(
          hasFailed
            ? I18nKey.CHAT_INTERFACE$ERROR_SANDBOX_TITLE
            : I18nKey.CHAT_INTERFACE$ARCHIVED_SANDBOX_TITLE,
        )}
      </p>
      <p className="text-muted">
        {t(
          hasFailed
            ? I18nKey.CHAT_INTERFACE$ERROR_SANDBOX_DESCRIPTION
            : I18nKey.CHAT_INTERFACE$ARCHIVED_SANDBOX_DESCRIPTION,
        )}
      </p>
    </ChatBanner>
  );
}
