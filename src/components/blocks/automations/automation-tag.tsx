/*
 * Renders a tag as a pill, and provides the class that gives the factory and meta pills the same
 * look.
 */
import { Tag } from "lucide-react";
import type { ReactNode } from "react";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Without min-w-0 a pill in a flex row wouldn't shrink below its text, and long names would
 * overflow instead of being truncated.
 */
export const automationPillClassName = cn(extensionModuleCardPillClassName, "min-w-0 gap-1");

type AutomationTagProps = {
  tag: string;
  /** For example a button that takes it away. */
  children?: ReactNode;
};

export function AutomationTag({ tag, children }: AutomationTagProps) {
  return (
    <span data-testid="automation-tag" className={automationPillClassName}>
      <Tag className="size-3 shrink-0" aria-hidden />
      <TruncatedText>{tag}</TruncatedText>
      {children}
    </span>
  );
}
