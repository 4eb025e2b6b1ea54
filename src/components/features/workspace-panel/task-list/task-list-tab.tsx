export function TaskListTab() {
  return null;
}
