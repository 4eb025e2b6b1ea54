export const PlanPreviewRow = ({
  planContent,
}: {
  planContent: string | null;
  isLastMessage: boolean;
  isMainAgentRunning: boolean;
}) => planContent;
