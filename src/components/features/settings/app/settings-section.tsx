/*
 * Lays out one titled block of the settings: heading and description on the left, an optional
 * action on the right, the children below. It holds no state, and its top border divides it from
 * what stands above.
 */
import type { ReactNode } from "react";
import { Typography } from "#/ui/typography.tsx";

type SettingsSectionProps = {
  title: string;
  description: string;
  /** Stands beside the title. */
  action?: ReactNode;
  /**
   * Left out, it is undefined and React writes no data-testid attribute.
   */
  testId?: string;
  children: ReactNode;
};

export function SettingsSection({
  title,
  description,
  action,
  testId,
  children,
}: SettingsSectionProps) {
  return (
    <section
      data-testid={testId}
      className="border-border-subtle flex flex-col gap-4 border-t pt-6"
    >
      <div className="flex items-start justify-between gap-4">
        <div className="flex flex-col gap-1">
          <Typography.H2 className="text-base">{title}</Typography.H2>
          <Typography.Paragraph className="text-muted">{description}</Typography.Paragraph>
        </div>
        {action}
      </div>
      {children}
    </section>
  );
}
