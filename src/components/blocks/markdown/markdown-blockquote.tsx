/*
 * Draws a quote as a plain one or as an alert, decided only by the class that the alerts plugin
 * has put on it during parsing.
 */
import type { ComponentProps } from "react";
import { cn } from "#/utils/cn.ts";
import { MARKDOWN_ALERT_VARIANTS } from "./markdown-alert-variants.ts";

/** A quote, or one of the alerts that are written as quotes. */
export function MarkdownBlockquote({ className, children }: ComponentProps<"blockquote">) {
  // A quote without classes gives an empty list, and so ends up as a plain quote.
  const classes = className?.toLowerCase().split(/\s+/) ?? [];
  // Whole names are compared, so "markdown-alert" alone, or a kind that the table lacks, finds
  // nothing.
  const variant = MARKDOWN_ALERT_VARIANTS.find(({ kind }) =>
    classes.includes(`markdown-alert-${kind}`),
  );
  if (!variant) {
    return (
      <blockquote className="border-border my-3 border-s-4 ps-4 text-[#8c8c8c] italic">
        {children}
      </blockquote>
    );
  }
  const { kind, label, Icon } = variant;
  return (
    <div
      data-testid={`markdown-alert-${kind}`}
      className={cn("my-3 rounded-e-md border-s-4 px-4 py-3", variant.className)}
    >
      <p className="mb-1 flex items-center gap-2 font-semibold">
        <Icon size={16} aria-hidden />
        {label}
      </p>
      <div className="text-contrast marker:text-contrast [&_:is(p,strong,h1,h2,h3,h4,h5,h6,code,kbd,figcaption,li)]:text-contrast">
        {children}
      </div>
    </div>
  );
}
