/*
 * Renders one paragraph: a text, a link, an optional suffix and an optional second link. Both
 * links take the same attributes, so they look alike and open the same way.
 */
import type { ReactNode } from "react";
import { cn } from "#/utils/cn.ts";

type HelpLinkProps = {
  testId?: string;
  text: ReactNode;
  linkText: ReactNode;
  href: string;
  suffix?: ReactNode;
  /** A second link, shown only together with its address. */
  suffixLinkText?: ReactNode;
  /**
   * Without it neither the second link nor what trails it is rendered, even if a text for it is
   * given.
   */
  suffixLinkHref?: string;
  /** Follows the second link. */
  trailing?: ReactNode;
  size?: "default" | "settings";
  linkColor?: "default" | "white";
  className?: string;
  linkTextClassName?: string;
  suffixClassName?: string;
};

/** A sentence that leads to a page elsewhere. */
export function HelpLink({
  testId,
  text,
  linkText,
  href,
  suffix,
  suffixLinkText,
  suffixLinkHref,
  trailing,
  size = "default",
  linkColor = "default",
  className,
  linkTextClassName,
  suffixClassName,
}: HelpLinkProps) {
  // Each link opens in a new tab. With these rel values the opened page gets no handle on this
  // window and isn't told which address led there.
  const linkAttributes = {
    target: "_blank",
    rel: "noreferrer noopener",
    className: cn(
      "underline underline-offset-2",
      linkColor === "white" && "text-contrast",
      linkTextClassName,
    ),
  };
  return (
    <p
      data-testid={testId}
      className={cn(
        size === "settings" ? "text-muted text-sm leading-5.5 font-normal" : "text-xs",
        className,
      )}
    >
      {text}{" "}
      <a href={href} {...linkAttributes}>
        {linkText}
      </a>
      {suffix && <span className={suffixClassName}>{suffix}</span>}
      {suffixLinkText && suffixLinkHref && (
        <>
          {" "}
          <a href={suffixLinkHref} {...linkAttributes}>
            {suffixLinkText}
          </a>
          {trailing}
        </>
      )}
    </p>
  );
}
