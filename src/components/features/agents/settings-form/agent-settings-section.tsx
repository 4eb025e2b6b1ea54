/*
 * Draws a collapsible block with a title row and a body on the browser's own details element,
 * which holds the open state, so no React state is needed here. The children are rendered even
 * while it is closed. A caller that wants to mount something only on opening listens to onToggle
 * and decides for itself.
 */
import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/**
 * Has to keep one identity across renders: React calls a new ref function again after a render,
 * which would scroll the page back each time. React may also pass null on unmount, hence the
 * optional call.
 */
const showFromTop = (section: HTMLElement | null) => section?.scrollIntoView();

/** A part of the form that usually begins closed. */
export function AgentSettingsSection({
  testId,
  title,
  optional = true,
  isShownFirst = false,
  onToggle,
  children,
}: {
  testId: string;
  title: string;
  /**
   * Only adds the word to the title row; nothing is validated by it.
   */
  optional?: boolean;
  /** For a user who has come for this part: it begins open, and on the screen. */
  isShownFirst?: boolean;
  /**
   * Gets the state after the toggle, read from the element itself.
   */
  onToggle?: (isOpen: boolean) => void;
  children: ReactNode;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <details
      ref={isShownFirst ? showFromTop : null}
      data-testid={testId}
      open={isShownFirst}
      onToggle={(event) => onToggle?.(event.currentTarget.open)}
      className="group/section border-border-subtle rounded-lg border"
    >
      <summary className="focus-visible:outline-contrast/40 flex cursor-pointer list-none items-center gap-2 rounded-lg p-4 text-sm focus-visible:outline-2 [&::-webkit-details-marker]:hidden">
        <ChevronRight
          aria-hidden
          className="text-muted size-4 shrink-0 transition-transform group-open/section:rotate-90 motion-reduce:transition-none rtl:-scale-x-100"
        />
        <span className="text-contrast">{title}</span>
        {optional && <span className="text-muted">· {t(I18nKey.COMMON$OPTIONAL)}</span>}
      </summary>
      <div className="flex flex-col gap-5 px-4 pb-5">{children}</div>
    </details>
  );
}
