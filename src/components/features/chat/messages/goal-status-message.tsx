import type { GoalStatusValue } from "#/stores/goal-store.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";

export const GoalStatusMessage = ({ status }: { status: GoalStatusValue; eventId?: string }) => (
  <GenericEventMessage title={`${status.objective} ${status.iteration}/${status.max_iterations}`} />
);
