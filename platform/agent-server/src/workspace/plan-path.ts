/** Where a planner writes its plan, seen from the working directory. */
export const PLAN_PATH = ".agents_tmp/PLAN.md";
