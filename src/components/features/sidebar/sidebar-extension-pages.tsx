/*
 * Turns the pages in the extension pages store into sidebar links, in the store's order.
 */
import { SidebarNavLink } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { TavrelExtensionIcon } from "#/components/blocks/tavrel-extensions/tavrel-extension-icon.tsx";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";

/** The pages that apps have added to the window. */
export function SidebarExtensionPages({ collapsed }: { collapsed: boolean }) {
  const pages = useExtensionPagesStore((state) => state.pages);
  // The key joins extension name and page id, as two extensions may use the same id. A missing or
  // empty nav_label falls back to the title.
  return pages.map(({ extension, contribution: { id, title, nav_label }, href }) => (
    <SidebarNavLink
      key={`${extension.name} ${id}`}
      to={href}
      label={nav_label || title}
      icon={<TavrelExtensionIcon extension={extension} size={18} />}
      collapsed={collapsed}
    />
  ));
}
