/*
 * Lays out a banner as a row of an optional icon, the text, and the controls at its end. The
 * banners built on it choose the role, the colours and the actions, and share one look for their
 * text buttons.
 */
import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Used for links as well as buttons; the disabled styles only take effect on buttons.
 */
export const bannerActionClassName =
  "cursor-pointer text-xs font-medium underline-offset-2 hover:underline disabled:cursor-not-allowed disabled:opacity-50";

/** The frame of what stands between the messages and the composer. */
export function ChatBanner({
  role,
  testId,
  icon,
  actions,
  onClose,
  className,
  children,
}: {
  /**
   * Put on the element around the text, not on the whole frame, so the actions and the close
   * button stay outside the live region.
   */
  role: "alert" | "status";
  testId: string;
  icon?: ReactNode;
  actions?: ReactNode;
  /**
   * Without it there is no close button, and the banner stays for as long as its parent renders
   * it.
   */
  onClose?: () => void;
  className?: string;
  children: ReactNode;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div
      data-testid={testId}
      className={cn(
        "border-border bg-surface-raised flex items-start gap-2.5 rounded-lg border px-3 py-2 text-sm",
        className,
      )}
    >
      {icon && <span className="flex h-5 shrink-0 items-center">{icon}</span>}
      <div role={role} className="min-w-0 flex-1 wrap-break-word">
        {children}
      </div>
      {(actions || onClose) && (
        <div className="flex h-5 shrink-0 items-center gap-3">
          {actions}
          {onClose && (
            <button
              type="button"
              aria-label={t(I18nKey.BUTTON$CLOSE)}
              onClick={onClose}
              className="cursor-pointer opacity-70 hover:opacity-100"
            >
              <X aria-hidden size={16} />
            </button>
          )}
        </div>
      )}
    </div>
  );
}
