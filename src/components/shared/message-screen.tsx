import type { ComponentProps, ComponentType, ReactNode } from "react";
import { Typography } from "#/ui/typography.tsx";

/** Fills a page that has nothing to show but why, and what the user can do. */
export function MessageScreen({
  testId,
  icon: Icon,
  title,
  message,
  children,
}: {
  testId?: string;
  icon: ComponentType<ComponentProps<"svg">>;
  title: string;
  message?: ReactNode;
  /** The ways on. */
  children?: ReactNode;
}) {
  return (
    <div
      data-testid={testId}
      className="flex min-h-full flex-col items-center justify-center gap-4 p-6 text-center"
    >
      <Icon aria-hidden className="text-muted size-12" />
      <Typography.PageTitle>{title}</Typography.PageTitle>
      {message && (
        <Typography.Paragraph className="text-text-secondary max-w-prose wrap-break-word">
          {/* What a server says is not always in the user's language. */}
          <bdi>{message}</bdi>
        </Typography.Paragraph>
      )}
      {children && <div className="flex flex-wrap justify-center gap-2">{children}</div>}
    </div>
  );
}
