import type { ComponentProps } from "react";
import { LongList } from "#/components/shared/long-list.tsx";
import { cn } from "#/utils/cn.ts";

const ESTIMATED_ROW_HEIGHT = 36;

type NewConversationListProps<Item> = Omit<
  ComponentProps<typeof LongList<Item>>,
  "estimatedItemHeight"
> & {
  /** Stands in place of the items until all are known. */
  loadingText?: string | undefined;
};

/** The folders or repositories of the menu, which may be thousands. */
export function NewConversationList<Item>({
  loadingText,
  ...list
}: NewConversationListProps<Item>) {
  return (
    <div
      className={cn(
        "custom-scrollbar-always max-h-[40dvh] overflow-y-auto sm:max-h-70",
        // As high as it can get: no item may come to lie where a button below was about to be pressed.
        loadingText && "h-dvh",
      )}
    >
      {loadingText ? (
        <p role="status" className="text-muted p-2 text-sm">
          {loadingText}
        </p>
      ) : (
        <LongList {...list} estimatedItemHeight={ESTIMATED_ROW_HEIGHT} />
      )}
    </div>
  );
}
