import { lazy, Suspense } from "react";
import { getStartTaskId } from "#/hooks/conversations/start-task-id.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { useActiveBackend } from "./active-backend-context.tsx";

// Hardly any page has something to send.
const StartTaskAttachmentForwarder = lazy(() => import("./start-task-attachment-forwarder.tsx"));

/** Follows the starts whose messages wait, as far as they were made where the user is now. */
export function PendingTaskAttachmentWatchers() {
  const { backend, orgId } = useActiveBackend();
  const pendingMessages = usePendingMessageStore((store) => store.pendingMessages);
  const taskIds = pendingMessages
    .filter(
      (message) =>
        message.status === "waiting" && message.backendId === backend.id && message.orgId === orgId,
    )
    .map(({ conversationId }) => getStartTaskId(conversationId))
    .filter((taskId) => taskId !== null);
  return (
    <Suspense>
      {taskIds.map((taskId) => (
        <StartTaskAttachmentForwarder key={taskId} taskId={taskId} />
      ))}
    </Suspense>
  );
}
