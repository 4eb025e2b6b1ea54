/** Stands for rows that are still loading. */
export function ConversationCardSkeleton() {
  // The words in the array are never shown; they only give the three equal bars stable keys.
  return (
    <div aria-hidden data-testid="conversation-card-skeleton" className="flex flex-col gap-2 p-2">
      {["first", "second", "third"].map((bar) => (
        <div
          key={bar}
          className="bg-surface-raised h-6 w-full animate-pulse rounded-md motion-reduce:animate-none"
        />
      ))}
    </div>
  );
}
