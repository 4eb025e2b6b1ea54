/*
 * Shows a title after dropDirectionMarks has gone over it: as plain text, or shimmering and marked
 * as busy while a better title is pending.
 */
import { TextShimmer } from "#/components/shared/text-shimmer.tsx";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";

type ConversationTitleTextProps = {
  title: string;
  /** A better one is on its way. */
  pending: boolean;
};

export function ConversationTitleText({ title, pending }: ConversationTitleTextProps) {
  const text = dropDirectionMarks(title);
  if (!pending) return text;
  return (
    <TextShimmer as="span" aria-busy>
      {text}
    </TextShimmer>
  );
}
