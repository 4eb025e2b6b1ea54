import type { ComponentProps } from "react";
import { LongList } from "#/components/shared/long-list.tsx";

const ESTIMATED_ROW_HEIGHT = 36;

/** The folders or repositories of the menu, which may be thousands. */
export function NewConversationList<Item>(
  props: Omit<ComponentProps<typeof LongList<Item>>, "estimatedItemHeight">,
) {
  return (
    <div className="custom-scrollbar max-h-[40dvh] overflow-y-auto sm:max-h-70">
      <LongList {...props} estimatedItemHeight={ESTIMATED_ROW_HEIGHT} />
    </div>
  );
}
