/*
 * Shows the dialog with a run's details, the two streams of its output and, for a FAILED run, the
 * button that asks an agent for help. useRunOutput fetches the events, joinOutput turns them into
 * one text for each stream, and the chosen tab decides which is shown. Where there is no text,
 * describeAbsence gives the reason in its place.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { DetailsDialog } from "#/components/blocks/conversation-details/details-dialog.tsx";
import { PlainText } from "#/components/shared/plain-text.tsx";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { cn } from "#/utils/cn.ts";
import { DebugWithAgentButton } from "./debug-with-agent-button.tsx";
import { joinOutput, type OutputStream } from "./join-output.ts";
import { RunLogDetails } from "./run-log-details.tsx";
import { type OutputObstacle, useRunOutput } from "./use-run-output.ts";

/**
 * The Record type asks for a key for every OutputObstacle, so a new obstacle without a text here
 * fails the type check.
 */
const OBSTACLE_KEYS: Record<OutputObstacle, I18nKey> = {
  "conversation-missing": I18nKey.AUTOMATIONS$DETAIL$LOGS_CONVERSATION_MISSING,
  missing: I18nKey.AUTOMATIONS$DETAIL$LOGS_SANDBOX_MISSING,
  paused: I18nKey.AUTOMATIONS$DETAIL$LOGS_SANDBOX_PAUSED,
  starting: I18nKey.AUTOMATIONS$DETAIL$LOGS_SANDBOX_STARTING,
  errored: I18nKey.AUTOMATIONS$DETAIL$LOGS_SANDBOX_ERROR,
  unreachable: I18nKey.AUTOMATIONS$DETAIL$LOGS_SANDBOX_UNREACHABLE,
};

const TABS: readonly { stream: OutputStream; labelKey: I18nKey }[] = [
  { stream: "stdout", labelKey: I18nKey.AUTOMATIONS$DETAIL$LOGS_TAB_OUTPUT },
  { stream: "stderr", labelKey: I18nKey.AUTOMATIONS$DETAIL$LOGS_TAB_ERROR },
];

type RunLogsModalProps = { automation: Automation; run: AutomationRun; onClose: () => void };

/** How a run of a script went, and what the script has printed. */
export function RunLogsModal({ automation, run, onClose }: RunLogsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [stream, setStream] = useState<OutputStream>("stdout");
  const { events, isLoading, obstacle, error } = useRunOutput(run);
  // Both streams are joined whatever the tab, as the debug button needs stderr even while stdout
  // is shown. The memo spares the sorting when only the tab changes.
  const texts = useMemo(
    () => ({
      stdout: joinOutput(events ?? [], "stdout"),
      stderr: joinOutput(events ?? [], "stderr"),
    }),
    [events],
  );

  // The order matters: an obstacle explains more than an empty output, and while a query is
  // loading it is too early to report an error or that nothing was printed.
  function describeAbsence(): string {
    if (obstacle) return t(OBSTACLE_KEYS[obstacle]);
    if (isLoading) return t(I18nKey.AUTOMATIONS$DETAIL$LOGS_LOADING);
    if (error) return `${t(I18nKey.AUTOMATIONS$DETAIL$LOGS_ERROR)}: ${String(error)}`;
    return t(I18nKey.AUTOMATIONS$DETAIL$LOGS_EMPTY);
  }

  // useRunOutput can return events of an earlier fetch together with an obstacle; the empty text
  // lets the obstacle be explained instead. An error without an obstacle leaves such events on
  // show.
  const text = obstacle ? "" : texts[stream];
  return (
    <DetailsDialog
      testId="run-logs-modal"
      title={t(I18nKey.AUTOMATIONS$DETAIL$LOGS_TITLE)}
      onClose={onClose}
    >
      <div className="flex min-h-0 flex-col gap-4 overflow-y-auto">
        <RunLogDetails run={run} />
        <TabList className="border-border-subtle flex border-b text-sm">
          {TABS.map((tab) => (
            <TabButton
              key={tab.stream}
              isActive={stream === tab.stream}
              onClick={() => setStream(tab.stream)}
            >
              {t(tab.labelKey)}
            </TabButton>
          ))}
        </TabList>
        <div
          role="tabpanel"
          // It scrolls, so the keyboard must get there.
          tabIndex={0}
          data-testid="run-output"
          className="bg-surface-deep max-h-80 min-h-24 shrink-0 overflow-y-auto rounded-md p-3 text-xs leading-relaxed"
        >
          {text ? (
            <div dir="ltr" className={cn("font-mono", stream === "stderr" && "text-status-error")}>
              <PlainText text={text} />
            </div>
          ) : (
            <p className={error && !isLoading ? "text-status-error" : "text-muted"}>
              {describeAbsence()}
            </p>
          )}
        </div>
      </div>
      {run.status === "FAILED" && (
        <DebugWithAgentButton automation={automation} run={run} stderr={texts.stderr} />
      )}
    </DetailsDialog>
  );
}
