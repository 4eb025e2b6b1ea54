/*
 * Draws a gear button with a tooltip that leads to the settings. For a cloud backend it is a plain
 * anchor to an address built for that backend and organisation, for others a link within the app
 * that is highlighted while its page is active.
 */
import { Settings } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";

const LINK_CLASS = cn(formControlMutedIconButtonClassName, "size-9 shrink-0 rounded-lg");

/** Leads to the settings of the active backend. A cloud has its own pages for them. */
export function BackendSettingsLink({ placement = "top" }: { placement?: "top" | "right" }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const label = t(I18nKey.SIDEBAR$SETTINGS);
  // Spread into both kinds of link, so that they share test id, name and icon. The icon is hidden
  // from screen readers, which leaves `aria-label` to name the link.
  const attributes = {
    "data-testid": "backend-selector-settings-link",
    "aria-label": label,
    children: <Settings className="size-4.5" aria-hidden />,
  };
  // Without a locked host the cloud's settings open in a new tab, so this page stays open, and
  // `noopener noreferrer` keeps the new one from getting a handle on it. With a locked host they
  // open in the same tab.
  const isElsewhere = getLockedCloudHost() === null;
  return (
    <StyledTooltip content={label} placement={placement}>
      {backend.kind === "cloud" ? (
        <a
          {...attributes}
          href={cloudSettingsUrl(backend, "/settings", orgId)}
          {...(isElsewhere && { target: "_blank", rel: "noopener noreferrer" })}
          className={LINK_CLASS}
        />
      ) : (
        <NavigationLink
          {...attributes}
          to="/settings"
          className={({ isActive }) =>
            cn(LINK_CLASS, isActive && "bg-surface-raised text-contrast")
          }
        />
      )}
    </StyledTooltip>
  );
}
