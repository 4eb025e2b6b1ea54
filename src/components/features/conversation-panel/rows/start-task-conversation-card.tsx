import type { AppConversationStartTask } from "#/types/app-conversation.ts";

type StartTaskConversationCardProps = {
  task: AppConversationStartTask;
  title?: string;
  titlePending?: boolean;
  initialMessage?: string;
  isActive: boolean;
  showRepositoryMetadata?: boolean;
};

export function StartTaskConversationCard(_props: StartTaskConversationCardProps) {
  return null;
}
