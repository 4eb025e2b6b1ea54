import { cn } from "#/utils/cn.ts";

type ConversationTitleTextProps = {
  title: string;
  /** A better one is on its way. */
  pending: boolean;
};

export function ConversationTitleText({ title, pending }: ConversationTitleTextProps) {
  return (
    <span
      aria-busy={pending || undefined}
      className={cn(pending && "animate-pulse motion-reduce:animate-none")}
    >
      {title}
    </span>
  );
}
