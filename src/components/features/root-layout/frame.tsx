import type { ReactNode } from "react";
import { useNavigation } from "#/context/navigation-context.ts";
import { cn } from "#/utils/cn.ts";
import { DocumentTitle } from "./document-title.tsx";
import { TitlebarDragRegion, useTitlebarInset } from "./titlebar.tsx";
import "./frame.css";

/** Scrolls its page, except a conversation's, whose parts scroll by themselves. */
function PageArea({ children }: { children: ReactNode }) {
  const isConversationPage = /^\/conversations\/[^/]/.test(useNavigation().currentPath);
  return (
    <main
      id="root-outlet"
      className={cn("min-h-0 flex-1", isConversationPage ? "overflow-hidden" : "overflow-auto")}
    >
      {children}
    </main>
  );
}

/** What stays around every page. */
export function Frame({
  sidebar,
  notice,
  children,
}: {
  sidebar: ReactNode;
  notice?: ReactNode;
  children: ReactNode;
}) {
  const hasTitlebar = useTitlebarInset();
  return (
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
      <div className="flex min-h-0 min-w-0 flex-1 flex-col">
        {notice}
        <PageArea>{children}</PageArea>
      </div>
    </div>
  );
}
