import { TextShimmer } from "#/components/shared/text-shimmer.tsx";

type ConversationTitleTextProps = {
  title: string;
  /** A better one is on its way. */
  pending: boolean;
};

export function ConversationTitleText({ title, pending }: ConversationTitleTextProps) {
  if (!pending) return title;
  return (
    <TextShimmer as="span" aria-busy>
      {title}
    </TextShimmer>
  );
}
