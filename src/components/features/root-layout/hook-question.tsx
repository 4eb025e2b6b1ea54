/*
 * Shows the first question waiting in the hook question store as a modal and hands the user's yes
 * or no to that question's `answer`. `HookList` spells out, event by event, the commands and
 * prompts in the hooks. The allowing button stays disabled until `useIsAnswerable` reports ready,
 * while refusing is possible from the start.
 */
import type { HookConfig } from "@velquin/agent-server-client";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { RevealedBlock } from "#/components/shared/revealed-block.tsx";
import { useIsAnswerable } from "#/hooks/page/use-is-answerable.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useHookQuestionStore } from "#/stores/hook-question-store.ts";
import { cn } from "#/utils/cn.ts";
import { modalTitleLgClassName } from "#/utils/classes/modal-classes.ts";

/**
 * An event without an entry gives undefined here, and `HookList` then shows its raw name: `stop`
 * appears translated, an unlisted `my_event` as `my_event`.
 */
const EVENT_LABELS: Partial<Record<string, I18nKey>> = {
  pre_tool_use: I18nKey.HOOKS_MODAL$EVENT_PRE_TOOL_USE,
  post_tool_use: I18nKey.HOOKS_MODAL$EVENT_POST_TOOL_USE,
  user_prompt_submit: I18nKey.HOOKS_MODAL$EVENT_USER_PROMPT_SUBMIT,
  session_start: I18nKey.HOOKS_MODAL$EVENT_SESSION_START,
  session_end: I18nKey.HOOKS_MODAL$EVENT_SESSION_END,
  stop: I18nKey.HOOKS_MODAL$EVENT_STOP,
};

/** Everything that would run, whole: what the user can't see he can't allow. */
function HookList({ hooks }: { hooks: HookConfig }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Each hook yields its command, system prompt and prompt in that order. Returning an empty array
  // from `flatMap` drops missing or empty texts, so a hook with just the command `ls` goes from
  // `["ls", undefined, undefined]` to `["ls"]`. The index can be the key because the entries hold
  // no state that depends on their order here.
  return (
    <dl className="flex flex-col gap-3 text-sm">
      {Object.entries(hooks).map(([event, matchers]) => (
        <div key={event}>
          <dt className="text-muted">{EVENT_LABELS[event] ? t(EVENT_LABELS[event]) : event}</dt>
          {matchers
            .flatMap(({ hooks }) => hooks)
            .flatMap(({ command, prompt, system_prompt }) => [command, system_prompt, prompt])
            .flatMap((text) => text || [])
            .map((text, index) => (
              <dd key={index} className="mt-1 text-xs">
                <RevealedBlock>{text}</RevealedBlock>
              </dd>
            ))}
        </div>
      ))}
    </dl>
  );
}

/** Asks before a conversation starts in a folder that brings hooks of its own. */
export function HookQuestion() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Undefined when no question waits. Further questions stay behind the first one.
  const question = useHookQuestionStore(({ questions }) => questions[0]);
  const answersRef = useRef<HTMLDivElement>(null);
  // Has to run before the early return, since React needs the same hooks in each render. The
  // question goes in as text, so an equal question in a new object makes no difference;
  // `JSON.stringify` leaves out the function `answer`.
  const isReady = useIsAnswerable(answersRef, question && JSON.stringify(question));
  if (!question) return null;
  const { folder, hooks, answer } = question;
  // Closing the dialog counts as a refusal, so no way out of it leaves the question without an
  // answer.
  return (
    <ModalBackdrop aria-label={t(I18nKey.HOOKS_QUESTION$TITLE)} onClose={() => answer(false)}>
      <ModalBody
        testID="hook-question"
        width="lg"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch gap-4")}
      >
        <h2 className={modalTitleLgClassName}>{t(I18nKey.HOOKS_QUESTION$TITLE)}</h2>
        <p className="text-sm wrap-anywhere">{t(I18nKey.HOOKS_QUESTION$TEXT, { folder })}</p>
        <HookList hooks={hooks} />
        <div ref={answersRef} className="flex flex-wrap justify-end gap-2">
          <BrandButton type="button" variant="secondary" onClick={() => answer(false)}>
            {t(I18nKey.HOOKS_QUESTION$REFUSE)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={!isReady}
            onClick={() => answer(true)}
          >
            {t(I18nKey.HOOKS_QUESTION$ALLOW)}
          </BrandButton>
        </div>
      </ModalBody>
    </ModalBackdrop>
  );
}
