/*
 * Draws one task as a status glyph, a title on a single line and, where there are any, notes that
 * may wrap. The status is compared as plain text, here for the colour and again in the icon for
 * the shape.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUCheckCircle } from "#/icons/u-check-circle.tsx";
import { cn } from "#/utils/cn.ts";
import type { Task } from "#/utils/conversations/task-list.ts";
import { TaskInProgressIcon, TaskTodoIcon } from "./task-icons.tsx";

function TaskStatusIcon({ status }: { status: string }) {
  if (status === "done") return <SvgUCheckCircle width={16} height={16} aria-hidden />;
  // A status that is neither "done" nor "in_progress" gets the empty circle, so an unknown one
  // still has an icon.
  return status === "in_progress" ? <TaskInProgressIcon /> : <TaskTodoIcon />;
}

/** What stands in the row of a task. */
export function TaskListItem({ task: { title, status, notes } }: { task: Task }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Mutes the icon and the title alike; the notes are muted in any state.
  const isDone = status === "done";
  return (
    <div className="flex gap-2">
      <span className={cn("flex h-5 shrink-0 items-center", isDone && "text-muted")}>
        <TaskStatusIcon status={status} />
      </span>
      <div className="min-w-0 flex-1">
        <p className={cn("truncate whitespace-pre", isDone && "text-muted")} title={title}>
          <bdi>{title}</bdi>
        </p>
        {notes && (
          <p className="text-muted text-xs wrap-break-word">
            {t(I18nKey.TASK_TRACKING_OBSERVATION$TASK_NOTES)}: <bdi>{notes}</bdi>
          </p>
        )}
      </div>
    </div>
  );
}
