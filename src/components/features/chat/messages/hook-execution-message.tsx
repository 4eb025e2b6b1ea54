/*
 * Turns the record of a hook run into a line with the type of the hook, the tool it concerns and a
 * badge if it was blocked or failed. The details are first gathered as pairs of label and value,
 * and pairs with an empty value are dropped when the list is drawn. Long commands are cut, and
 * output is stripped of its ANSI codes before it is shown.
 */
import type { HookExecutionEvent } from "@velquin/agent-server-client";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { stripAnsi } from "#/utils/data/strip-ansi.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";

const MAX_COMMAND_LENGTH = 80;

/**
 * The dots count towards the limit: a command of 81 characters becomes its first 77 and three
 * dots, while one of exactly 80 stays whole.
 */
const shorten = (command: string): string =>
  command.length > MAX_COMMAND_LENGTH ? `${command.slice(0, MAX_COMMAND_LENGTH - 3)}...` : command;

/**
 * Long output scrolls within its own box, which takes the focus so that it can be scrolled by
 * keyboard too.
 */
const Output = ({ text, className }: { text: string; className?: string }) => (
  <pre
    tabIndex={0}
    className={cn("max-h-40 overflow-auto font-mono whitespace-pre-wrap", className)}
  >
    {stripAnsi(text)}
  </pre>
);

/** The user's own command that ran at some point of the agent's work, and what came of it. */
export function HookExecutionMessage({ event }: { event: HookExecutionEvent }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { blocked, success, reason, additional_context, error, stdout, stderr } = event;
  // Blocked is asked first, so a blocked hook doesn't show as failed even when success is false. A
  // plain success gets no badge.
  const badge = blocked ? "blocked" : success ? null : "failed";

  // The order here is the order on screen. The exit code becomes a string because the number 0 is
  // falsy and its row would be dropped, while "0" is kept. A reason is listed only if the hook was
  // blocked.
  const details: [label: I18nKey, value: ReactNode][] = [
    [
      I18nKey.HOOK$COMMAND,
      event.hook_command && <code className="font-mono">{shorten(event.hook_command)}</code>,
    ],
    [I18nKey.HOOK$EXIT_CODE, event.exit_code?.toString()],
    [
      I18nKey.HOOK$BLOCKED_REASON,
      blocked && reason && <span className="text-warning">{reason}</span>,
    ],
    [I18nKey.HOOK$CONTEXT, additional_context],
    [I18nKey.HOOK$ERROR, error && <span className="text-danger">{error}</span>],
    [I18nKey.HOOK$OUTPUT, stdout && <Output text={stdout} />],
    [I18nKey.HOOK$STDERR, stderr && <Output text={stderr} className="text-warning" />],
  ];
  return (
    <GenericEventMessage
      title={
        <>
          {t(I18nKey.HOOK$HOOK_LABEL)}: {event.hook_event_type}
          {event.tool_name && ` (${event.tool_name})`}
          {badge && (
            <span
              className={cn(
                "ms-2 rounded px-1.5 py-0.5 text-xs",
                blocked
                  ? "bg-warning-soft text-warning-soft-foreground"
                  : "bg-danger-soft text-danger-soft-foreground",
              )}
            >
              {badge}
            </span>
          )}
        </>
      }
      details={
        <dl className="flex flex-col gap-1 text-xs wrap-break-word">
          {details.map(
            ([label, value]) =>
              value && (
                <div key={label}>
                  <dt className="text-muted inline">{t(label)}: </dt>
                  <dd className="inline">{value}</dd>
                </div>
              ),
          )}
        </dl>
      }
    />
  );
}
