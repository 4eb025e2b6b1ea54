/*
 * Renders a conversation's tasks as a titled card, with one TaskListItem for each task in the
 * order given.
 */
import { useTranslation } from "react-i18next";
import { TaskListItem } from "#/components/blocks/task-list/task-list-item.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Task } from "#/utils/conversations/task-list.ts";
import { ChecklistTitle } from "./checklist-title.tsx";

/**
 * Rows are keyed by position, so they hold their place when a task changes its text or state. An
 * empty list still gives the card with its title.
 */
export function TaskListCard({ tasks }: { tasks: Task[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <section className="border-border bg-surface overflow-hidden rounded-lg border text-sm">
      <ChecklistTitle>{t(I18nKey.COMMON$TASKS)}</ChecklistTitle>
      <ul className="flex flex-col gap-1 px-3 py-2">
        {tasks.map((task, index) => (
          <li key={index} className="py-1">
            <TaskListItem task={task} />
          </li>
        ))}
      </ul>
    </section>
  );
}
