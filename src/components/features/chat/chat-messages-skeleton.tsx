/*
 * Draws pulsing bars in the shape of a conversation while the real one loads. Each entry holds the
 * width, side and, for one, the height of a bar. The container is a status with a translated
 * label, since the bars have no text for a screen reader.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** Those on the right stand for the user's messages. */
const CHAT_SKELETON_ROWS = [
  "w-1/4 self-end",
  "w-3/5",
  "w-[45%]",
  "h-20 w-[65%]",
  "w-[35%] self-end",
  "w-1/2",
  "w-[30%] self-end",
  "w-3/4",
  "w-[55%]",
];

/**
 * The class string is also the React key, so a row added to the list must differ from the others.
 */
export function ChatMessagesSkeleton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div
      role="status"
      aria-label={t(I18nKey.CHAT_INTERFACE$LOADING_CONVERSATION)}
      data-testid="chat-skeleton"
      className="flex flex-col gap-6 py-4"
    >
      {CHAT_SKELETON_ROWS.map((row) => (
        <div
          key={row}
          className={cn(
            "bg-interactive-hover h-4 animate-pulse rounded-md motion-reduce:animate-none",
            row,
          )}
        />
      ))}
    </div>
  );
}
