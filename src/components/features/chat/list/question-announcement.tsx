import { type RefObject, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ANNOUNCED_MS } from "../shared/announced-ms.ts";

/**
 * Reads what the agent wants to do to who can't see it, in one piece: screen readers don't keep the order
 * of many.
 */
export function QuestionAnnouncement({
  questionRef,
  subject,
}: {
  questionRef: RefObject<HTMLDivElement | null>;
  subject: string | undefined;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [text, setText] = useState("");
  const question = t(I18nKey.CHAT_INTERFACE$USER_ASK_CONFIRMATION);
  useEffect(() => {
    if (!subject || !questionRef.current) return;
    setText(`${questionRef.current.innerText}\n${question}`);
    const timer = setTimeout(setText, ANNOUNCED_MS, "");
    return () => {
      clearTimeout(timer);
      setText("");
    };
  }, [questionRef, subject, question]);
  return (
    <div role="status" className="sr-only">
      {text}
    </div>
  );
}
