/*
 * Hands its props on to the shared dialog and adds a title and a test id; as it gives no start
 * label, the button keeps the dialog's own text for starting a conversation.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { LaunchDialog } from "./launch-dialog.tsx";

type MessageLaunchModalProps = {
  message: string;
  isBusy: boolean;
  onStart: () => void;
  onClose: () => void;
};

/** Shows the message that a link would send to an agent. */
export function MessageLaunchModal(props: MessageLaunchModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <LaunchDialog
      {...props}
      title={t(I18nKey.LAUNCH$MESSAGE_TITLE)}
      testId="message-launch-modal"
    />
  );
}
