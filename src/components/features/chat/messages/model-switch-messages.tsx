import { useModelStore } from "#/stores/model-store.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";

export function ModelSwitchMessages({
  conversationId,
  anchorEventId,
}: {
  conversationId: string;
  anchorEventId: string | null;
}) {
  const entries = useModelStore((store) => store.entriesByConversation[conversationId]);
  return entries
    ?.filter((entry) => entry.anchorEventId === anchorEventId)
    .map(({ id, switchedTo }) => <GenericEventMessage key={id} title={switchedTo} />);
}
