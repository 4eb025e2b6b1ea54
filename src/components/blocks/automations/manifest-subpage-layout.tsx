/*
 * Frames a page's content with links to a set of related pages. The links are rendered twice from
 * the same items: in a side column that shows from the lg breakpoint up, and in a strip that
 * scrolls sideways below it. CSS alone picks between the two, so both are in the DOM and a change
 * to the entries has to be made in both. The content scrolls on its own, apart from the side
 * column.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { cn } from "#/utils/cn.ts";
import { Typography } from "#/ui/typography.tsx";

/**
 * The heading is the accessible name of both navs, but it can be seen only in the side column.
 */
export type SubpageNavigation = {
  heading: string;
  /**
   * The address is also the React key in both lists, so no two items may share one.
   */
  items: readonly { to: string; label: string; Icon: LucideIcon }[];
};

/** A page with the ways to its neighbours: beside it, or above it where the window is narrow. */
export function ManifestSubpageLayout({
  heading,
  items,
  children,
}: SubpageNavigation & { children: ReactNode }) {
  // With one item or none there is nothing to choose between, so both navs are left out and the
  // content has the whole width. Two items are enough to bring them back, as 2 > 1.
  const hasNeighbours = items.length > 1;
  return (
    <div className="flex h-full">
      {hasNeighbours && (
        <nav
          aria-label={heading}
          className="border-border-subtle hidden w-65 shrink-0 flex-col gap-4 overflow-y-auto border-e px-3 py-6 lg:flex"
        >
          {/* It may be the name of what the user has made. */}
          <Typography.Text className="text-muted mx-3 line-clamp-2 shrink-0 wrap-anywhere">
            <bdi>{heading}</bdi>
          </Typography.Text>
          <div className="flex flex-col gap-0.5">
            {items.map(({ to, label, Icon }) => (
              <SidebarNavLink
                key={to}
                to={to}
                end
                label={label}
                icon={<Icon className="size-4 shrink-0" aria-hidden />}
              />
            ))}
          </div>
        </nav>
      )}
      <div className="min-w-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto">
        <div className="mx-auto flex min-h-full w-full max-w-280 flex-col gap-6 px-4 py-6 md:px-6">
          {hasNeighbours && (
            <HorizontalScrollFade className="lg:hidden">
              <nav aria-label={heading} className="border-border-subtle flex gap-1 border-b">
                {items.map(({ to, label, Icon }) => (
                  <NavigationLink
                    key={to}
                    to={to}
                    end
                    className={({ isActive }) =>
                      cn(
                        "flex min-h-11 shrink-0 items-center gap-2 border-b-2 px-3 text-sm",
                        isActive
                          ? "border-contrast text-contrast"
                          : "text-muted hover:text-contrast border-transparent",
                      )
                    }
                  >
                    <Icon className="size-4" aria-hidden />
                    {label}
                  </NavigationLink>
                ))}
              </nav>
            </HorizontalScrollFade>
          )}
          {children}
        </div>
      </div>
    </div>
  );
}
