export function PlannerTab() {
  return null;
}
