/*
 * Renders an anchor with a real address and takes over only the plain left clicks on it. The path
 * in the target is compared with the current one from the navigation context, which decides about
 * aria-current and the class. A click hands the whole target, with query and hash, to the
 * context's navigate.
 */
import type { ComponentProps, MouseEvent } from "react";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";

type NavigationLinkProps = Omit<ComponentProps<"a">, "href" | "className"> & {
  to: string;
  replace?: boolean;
  /** Active on exactly this path, not on those below it. */
  end?: boolean;
  /** Overrules the address. */
  isActive?: boolean | undefined;
  className?: string | ((state: { isActive: boolean }) => string);
};

/** A link that moves on inside the app, and that the browser can open elsewhere. */
export function NavigationLink({
  to,
  replace = false,
  end = false,
  isActive: givenIsActive,
  onClick,
  className,
  ...attributes
}: NavigationLinkProps) {
  const { currentPath, navigate } = useNavigation();
  const [path = ""] = to.split(/[?#]/);
  // The added slash keeps "/settings" from matching "/settingsx", while "/settings/app" still
  // counts as below it.
  const isActive =
    givenIsActive ??
    (currentPath === path || (!end && path !== "/" && currentPath.startsWith(`${path}/`)));

  function handleClick(event: MouseEvent<HTMLAnchorElement>) {
    // The caller's handler runs first, so that its preventDefault also stops the navigation.
    onClick?.(event);
    const hasModifier = event.metaKey || event.altKey || event.ctrlKey || event.shiftKey;
    const isForBrowser = event.button !== 0 || hasModifier || attributes.target === "_blank";
    if (event.defaultPrevented || isForBrowser) return;
    event.preventDefault();
    navigate(to, { replace });
  }

  return (
    <a
      aria-current={isActive ? "page" : undefined}
      {...attributes}
      href={buildAgentTavrelPath(to)}
      onClick={handleClick}
      className={typeof className === "function" ? className({ isActive }) : className}
    />
  );
}
