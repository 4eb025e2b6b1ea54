/*
 * Lays out a delegated task's step as metadata rows, then the prompt it was given and the result
 * it brought. The prompt comes from the action and the result from the observation. Either of the
 * two may be absent, so each read tolerates undefined.
 */
import { useTranslation } from "react-i18next";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { TaskId } from "../task-conversation.tsx";
import { LabelledMarkdownBlock } from "./labelled-markdown-block.tsx";
import { MetadataRows } from "./metadata-rows.tsx";
import type { ToolBodyProps } from "./tool-body-props.ts";

export function SubagentTaskToolBody({ action, observation }: ToolBodyProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const call = action?.action;
  const result = observation?.observation;
  // The observation's id wins and the action's fills in when that text is empty, so a task without
  // a loaded result still shows the id it was called with.
  const taskId = readText(result?.task_id) || readText(call?.task_id);
  const rows = [
    {
      label: t(I18nKey.TASK$SUBAGENT),
      value: readText(result?.subagent) || readText(call?.subagent_type),
    },
    { label: t(I18nKey.TASK$TASK_ID), value: taskId && <TaskId id={taskId} /> },
  ];
  return (
    <div className="flex flex-col gap-2">
      <MetadataRows rows={rows} />
      <LabelledMarkdownBlock label={t(I18nKey.TASK$QUERY)} text={readText(call?.prompt)} />
      <LabelledMarkdownBlock
        label={t(I18nKey.TASK$RESULT)}
        text={joinTextParts(result?.content)}
        isError={Boolean(result?.is_error)}
      />
    </div>
  );
}
