import { type ReactNode, useId } from "react";
import { Typography } from "#/ui/typography.tsx";

/** The frame of a step. Its buttons stay in sight while what stands above them scrolls. */
export function OnboardingStep({
  testId,
  title,
  subtitle,
  actions,
  children,
}: {
  testId: string;
  title: string;
  subtitle?: string;
  /** From the left: the way back, the way on. */
  actions?: ReactNode;
  children: ReactNode;
}) {
  const titleId = useId();
  return (
    <section
      data-testid={testId}
      aria-labelledby={titleId}
      className="flex flex-col gap-6 px-4 pt-3 sm:px-6"
    >
      <header className="flex flex-col gap-2">
        <h2 id={titleId} className="tracking-heading text-contrast text-xl font-medium">
          {title}
        </h2>
        {subtitle && <Typography.Paragraph className="text-muted">{subtitle}</Typography.Paragraph>}
      </header>
      {children}
      {actions ? (
        <footer className="border-border-subtle bg-base-secondary sticky bottom-0 -mx-4 flex justify-between gap-2 border-t px-4 py-4 sm:-mx-6 sm:px-6">
          {actions}
        </footer>
      ) : (
        <div className="pb-2" />
      )}
    </section>
  );
}
