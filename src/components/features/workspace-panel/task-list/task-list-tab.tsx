/*
 * Shows the agent's tasks as a scrolling list, or an empty state when useTaskList reports that
 * there is no list.
 */
import { useTranslation } from "react-i18next";
import { TaskListItem } from "#/components/blocks/task-list/task-list-item.tsx";
import { useTaskList } from "#/hooks/use-task-list.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgUCheckCircle } from "#/icons/u-check-circle.tsx";
import { cn } from "#/utils/cn.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";

/** What the agent has set itself to do, and how far it has got. */
export function TaskListTab() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { taskList, hasTaskList } = useTaskList();
  if (!hasTaskList) {
    return (
      <ConversationTabEmptyState icon={<SvgUCheckCircle />}>
        {t(I18nKey.COMMON$NO_TASKS)}
      </ConversationTabEmptyState>
    );
  }
  return (
    <ul className="custom-scrollbar flex h-full flex-col gap-1 overflow-y-auto p-3 text-sm">
      {taskList.map((task, index) => {
        // Marks the running task by background and, for screen readers, by aria-current. Several
        // running tasks would all be marked.
        const isActive = task.status === "in_progress";
        // The position serves as the key, so React reuses rows by place: a task that moves up
        // takes over the row, and any local state, of the one before it.
        return (
          <li
            key={index}
            aria-current={isActive ? "step" : undefined}
            className={cn("rounded-md p-2", isActive && "bg-surface-raised")}
          >
            <TaskListItem task={task} />
          </li>
        );
      })}
    </ul>
  );
}
