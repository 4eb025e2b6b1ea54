import type { HookExecutionEvent } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";

export function HookExecutionMessage({ event }: { event: HookExecutionEvent }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const lines = [
    { label: I18nKey.HOOK$COMMAND, text: event.hook_command },
    { label: I18nKey.HOOK$EXIT_CODE, text: event.exit_code?.toString() },
    { label: I18nKey.HOOK$BLOCKED_REASON, text: event.blocked ? event.reason : undefined },
    { label: I18nKey.HOOK$CONTEXT, text: event.additional_context },
    { label: I18nKey.HOOK$ERROR, text: event.error },
    { label: I18nKey.HOOK$OUTPUT, text: event.stdout },
    { label: I18nKey.HOOK$STDERR, text: event.stderr },
  ];
  return (
    <GenericEventMessage
      title={`${t(I18nKey.HOOK$HOOK_LABEL)}: ${event.hook_event_type}`}
      details={
        <dl className="text-muted flex flex-col gap-1">
          {lines.map(
            ({ label, text }) =>
              text && (
                <div key={label}>
                  <dt className="inline">{t(label)}: </dt>
                  <dd className="inline font-mono text-xs whitespace-pre-wrap">{text}</dd>
                </div>
              ),
          )}
        </dl>
      }
      titleTrailing={!event.success && (event.blocked ? "blocked" : "failed")}
    />
  );
}
