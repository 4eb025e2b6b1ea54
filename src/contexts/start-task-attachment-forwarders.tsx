import { lazy, Suspense } from "react";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { useActiveBackend } from "./active-backend-context.tsx";

// Every page watches, but hardly any has something to send.
const StartTaskAttachmentForwarder = lazy(() => import("./start-task-attachment-forwarder.tsx"));

/** Follows the starts whose messages wait, as far as they were made where the user is now. */
export function PendingTaskAttachmentWatchers() {
  const { backend, orgId } = useActiveBackend();
  const byTaskId = usePendingTaskAttachmentsStore((store) => store.byTaskId);
  return (
    <Suspense>
      {Object.entries(byTaskId).map(
        ([taskId, entry]) =>
          !entry.error &&
          entry.backendId === backend.id &&
          entry.orgId === orgId && <StartTaskAttachmentForwarder key={taskId} taskId={taskId} />,
      )}
    </Suspense>
  );
}
