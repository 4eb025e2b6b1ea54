/*
 * Shows a user's message as Markdown in a frame that is cut at about five lines until it is
 * opened. Two signs bring the fade and the button: the length of the text, known at once, and the
 * measured height, known after layout. Whether it is open comes from useExpansionState, which is
 * reset when the mounted component gets another message.
 */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { CHAT_MARKDOWN_COMPONENTS } from "./chat-markdown-components.tsx";
import { useExpansionState, useNestedExpansionKey } from "../steps/expansion.ts";

const MAX_LENGTH = 360;
const MAX_LINE_BREAKS = 4;

/**
 * 360 characters with 4 line breaks still count as short; a 361st character or a fifth break makes
 * the text long. Breaks at the ends count too, since only the length is taken after trimming.
 */
const isLongText = (text: string): boolean =>
  text.trim().length > MAX_LENGTH || text.split("\n").length - 1 > MAX_LINE_BREAKS;

/** The text of a user. A long one shows its beginning, until a click opens it. */
export function TruncatableMessageText({ message }: { message: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isOpen, setOpen, reset } = useExpansionState(useNestedExpansionKey("truncation"));
  const [isTall, setIsTall] = useState(false);
  const frameRef = useRef<HTMLDivElement>(null);

  // Starts with the first message, so that mounting alone doesn't call reset.
  const knownMessage = useRef(message);
  useEffect(() => {
    if (knownMessage.current === message) return;
    knownMessage.current = message;
    reset();
  }, [message, reset]);

  useLayoutEffect(() => {
    const frame = frameRef.current;
    if (isOpen || !frame?.firstElementChild) return;
    // Both heights are rounded to whole pixels, so a difference of 1 doesn't count as overflow.
    const measure = () => setIsTall(frame.scrollHeight > frame.clientHeight + 1);
    measure();
    const observer = new ResizeObserver(measure);
    // The content is observed and not the frame, whose capped height stays the same while the
    // content grows, as when an image loads.
    observer.observe(frame.firstElementChild);
    return () => observer.disconnect();
  }, [isOpen]);

  const isClamped = !isOpen && (isTall || isLongText(message));
  return (
    <div className="relative">
      <div
        ref={frameRef}
        className={cn(
          // With room for the frames of code, which are higher than their line.
          !isOpen && "-my-1 max-h-[calc(5lh+0.5rem)] overflow-hidden py-1",
          isClamped && "mask-linear-180 mask-linear-from-40% mask-linear-to-100%",
        )}
      >
        <MarkdownRenderer
          content={message}
          includeStandard
          includeHeadings
          components={CHAT_MARKDOWN_COMPONENTS}
          allowHtml={false}
        />
      </div>
      {isClamped && (
        <button
          type="button"
          aria-expanded={false}
          onClick={() => setOpen(true)}
          className="group/more absolute inset-0 flex cursor-pointer items-end justify-center"
        >
          <span className="bg-contrast text-contrast-foreground rounded-full px-2.5 py-0.5 text-xs opacity-0 transition-opacity group-focus-visible/more:opacity-100 group-data-active/message:opacity-100 motion-reduce:transition-none">
            {t(I18nKey.COMMON$VIEW_MORE)}
          </span>
        </button>
      )}
    </div>
  );
}
