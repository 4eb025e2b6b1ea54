import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { useAgentServerUIAppearance } from "#/hooks/page/use-agent-server-ui-appearance.ts";
import { cn } from "#/utils/cn.ts";

/** For the element around content that is shown elsewhere in the page: keeps its light or dark look. */
export function useAppearancePortalProps() {
  const appearance = useAgentServerUIAppearance();
  return { className: cn(appearance, "contents"), "data-theme": appearance };
}

/** Shows its children elsewhere in the page, by default at the end of the body. */
export function AppearancePortal({
  children,
  container,
}: {
  children: ReactNode;
  container?: Element;
}) {
  const portalProps = useAppearancePortalProps();
  if (typeof document === "undefined") return null;
  return createPortal(<div {...portalProps}>{children}</div>, container ?? document.body);
}
