/*
 * Shows the side questions of a conversation in a box of limited height, with a busy sign while
 * one waits and a button to dismiss it once it is answered. The entries come from the store, and a
 * dismissal goes back there by conversation and entry id, so no second list has to be kept in
 * step.
 */
import { Check } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type BtwEntry, useBtwStore } from "#/stores/btw-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { BusySign } from "../steps/busy-sign.tsx";
import { GenericEventMessage } from "./generic-event-message.tsx";

function GotItButton({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <button
      type="button"
      onClick={onClick}
      className="bg-success-soft text-success-soft-foreground flex cursor-pointer items-center gap-1 rounded-full px-2 py-0.5 text-xs hover:brightness-110"
    >
      <Check aria-hidden size={12} />
      {t(I18nKey.CHAT_INTERFACE$BTW_GOT_IT)}
    </button>
  );
}

function BtwMessage({ entry, onDismiss }: { entry: BtwEntry; onDismiss: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Any status but pending counts as answered. The flag is part of the disclosure id too, so an
  // answer doesn't share its id with the line that was waiting.
  const isPending = entry.status === "pending";
  return (
    <GenericEventMessage
      // An answer opens the line that has waited for it.
      key={String(isPending)}
      disclosureId={`btw-${entry.id}-${isPending}`}
      chevronPosition="before"
      initiallyExpanded={!isPending}
      title={
        <>
          {t(I18nKey.CHAT_INTERFACE$BTW_PREFIX)}{" "}
          <span className="text-foreground">{entry.question}</span>
        </>
      }
      details={isPending ? t(I18nKey.CHAT_INTERFACE$BTW_WAITING_FOR_ANSWER) : entry.response}
      titleTrailing={isPending ? <BusySign /> : <GotItButton onClick={onDismiss} />}
    />
  );
}

/** What the user has asked beside the task, until they have read the answers. */
export function BtwMessages({ conversationId }: { conversationId: string }) {
  const entries = useBtwStore((store) => getOwn(store.entriesByConversation, conversationId));
  const boxRef = useRef<HTMLDivElement>(null);
  // The last entry is taken for the newest. The effect below depends on its id and status, so it
  // scrolls for a new question and again for its answer.
  const newest = entries?.at(-1);
  useEffect(() => {
    // Below a long answer, neither the next question nor its answer would be seen.
    boxRef.current?.lastElementChild?.scrollIntoView({ block: "nearest" });
  }, [newest?.id, newest?.status]);
  // The hooks above have to run on every render, so the empty case can leave only here. The ref is
  // then null, and the effect does nothing.
  if (!entries?.length) return null;
  return (
    <div
      ref={boxRef}
      data-testid="btw-messages"
      className="border-border-subtle bg-surface-raised flex max-h-[40dvh] flex-col gap-1 overflow-y-auto overscroll-contain rounded-lg border px-3 py-1.5"
    >
      {entries.map((entry) => (
        <BtwMessage
          key={entry.id}
          entry={entry}
          onDismiss={() => useBtwStore.getState().dismiss(conversationId, entry.id)}
        />
      ))}
    </div>
  );
}
