/*
 * Provides two pieces of layout for an automation's settings: a bordered card with a heading row,
 * and a small captioned value. Neither has state, and what they show comes from their props.
 */
import type { ReactNode } from "react";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";

type SettingsSectionCardProps = {
  icon: MenuIcon;
  title: string;
  /** A word at the end of the heading's row. */
  meta?: string;
  children: ReactNode;
  testId?: string;
};

/** A part of an automation, under its heading. */
export function SettingsSectionCard({
  icon: Icon,
  title,
  meta,
  children,
  testId,
}: SettingsSectionCardProps) {
  // The title takes the free room in the heading's row and is cut when too long, which pushes meta
  // to the end. An empty meta leaves no element behind.
  return (
    <section data-testid={testId} className="border-border min-w-0 rounded-xl border">
      <header className="border-border-subtle flex items-center gap-2 border-b px-4 py-3">
        <Icon className="text-muted size-4 shrink-0" aria-hidden />
        <h2 className="text-contrast min-w-0 flex-1 truncate text-sm font-medium">{title}</h2>
        {meta && <span className="text-muted text-xs">{meta}</span>}
      </header>
      <div className="flex flex-col gap-4 p-4">{children}</div>
    </section>
  );
}

/** A setting that can only be read. */
export function ConfigField({
  icon: Icon,
  label,
  children,
}: {
  icon: MenuIcon;
  label: string;
  children: ReactNode;
}) {
  // Long values without blanks may break at any character, so they don't push the field wider than
  // its parent.
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <span className="text-muted flex items-center gap-1.5 text-xs">
        <Icon className="size-3.5 shrink-0" aria-hidden />
        {label}
      </span>
      <div className="text-contrast min-w-0 text-sm wrap-anywhere">{children}</div>
    </div>
  );
}
