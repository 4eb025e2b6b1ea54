import type { ReactNode } from "react";
import { SidebarMobileHeader } from "#/components/blocks/navigation/sidebar-mobile-header.tsx";
import {
  SidebarMobileNavProvider,
  useSidebarMobileNav,
} from "#/components/blocks/navigation/sidebar-mobile-nav.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { cn } from "#/utils/cn.ts";
import { TitlebarDragRegion, useTitlebarInset } from "./titlebar.tsx";
import "./frame.css";

/** Says what only the page's content will know. */
const DocumentTitle = createLaterComponent(
  async () => (await import("./document-title.tsx")).DocumentTitle,
);

type FrameProps = {
  sidebar: ReactNode;
  notice?: ReactNode;
  /** Whether the page scrolls its parts itself, below a header of its own that opens the sidebar. */
  isPageFramed?: boolean;
  children: ReactNode;
};

function PageColumn({ notice, isPageFramed, children }: Omit<FrameProps, "sidebar">) {
  return (
    // The open drawer keeps the keyboard and screen readers to itself.
    <div inert={useSidebarMobileNav().isOpen} className="flex min-h-0 min-w-0 flex-1 flex-col">
      {!isPageFramed && <SidebarMobileHeader />}
      {notice}
      <main
        id="root-outlet"
        className={cn("min-h-0 flex-1", isPageFramed ? "overflow-hidden" : "overflow-auto")}
      >
        {children}
      </main>
    </div>
  );
}

/** What stays around every page. */
export function Frame({ sidebar, ...page }: FrameProps) {
  const hasTitlebar = useTitlebarInset();
  return (
    <SidebarMobileNavProvider>
      <div
        data-testid="root-layout"
        className={cn(
          "app-shell-safe-area flex h-dvh flex-col overflow-hidden md:flex-row",
          hasTitlebar && "app-shell-titlebar-inset",
        )}
      >
        <DocumentTitle />
        <TitlebarDragRegion />
        {sidebar}
        <PageColumn {...page} />
      </div>
    </SidebarMobileNavProvider>
  );
}
