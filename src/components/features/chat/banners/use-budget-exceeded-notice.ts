/*
 * Recognises a budget error by its text, fetches the user's budget from the cloud, and builds a
 * message with the limit and a link. It returns null for other errors, until the budget has
 * arrived, and when the budget is off or has no number as its limit. A caller must therefore be
 * ready to show the original message.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { getCloudOrganizationBudget } from "#/api/cloud/organization-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatDollars } from "#/i18n/format-dollars.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cloudSettingsUrl } from "#/utils/git/cloud-integrations-url.ts";
import type { BannerLink } from "./error-message-banner.tsx";

/**
 * The captured group tells whose budget ran out. "Budget has been exceeded! Team=abc" captures
 * "Team=" and leads to the organization's limit. The other two forms lead to the user's own.
 */
const BUDGET_EXCEEDED = /Budget has been exceeded! (TeamMember=|User=\S+ in Team=|Team=)/;

/** Puts the limit and the page that shows it in place of what a cloud's proxy says about a budget. */
export function useBudgetExceededNotice(
  errorMessage: string | null,
): { message: string; link: BannerLink } | null {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const owner = errorMessage && BUDGET_EXCEEDED.exec(errorMessage)?.[1];
  // The skip token keeps the query from running unless the error matched, the backend is a cloud
  // and an organization is known. Backend, organization and connection revision are in the key, so
  // a budget isn't reused across them.
  const { data: budget } = useQuery({
    queryKey: ["cloud-my-budget", backend.id, orgId, backend.connectionRevision ?? 0],
    queryFn:
      owner && backend.kind === "cloud" && orgId
        ? () => getCloudOrganizationBudget(orgId, backend)
        : skipToken,
    retry: false,
    meta: { disableToast: true },
  });
  if (!owner || !budget?.enabled) return null;

  const isOrganization = owner === "Team=";
  const limit = isOrganization ? budget.org_monthly_limit : budget.monthly_limit;
  if (typeof limit !== "number") return null;
  // A limit of 50 is formatted with 0 decimals, and 12.5 with 2.
  const message = t(
    isOrganization
      ? I18nKey.ERROR$BUDGET_ORG_LIMIT_REACHED
      : I18nKey.ERROR$BUDGET_USER_LIMIT_REACHED,
    {
      limit: formatDollars(limit, Number.isInteger(limit) ? 0 : 2, { useGrouping: true }),
    },
  );
  // The filter drops missing instructions, which would otherwise leave an empty second line.
  return {
    message: [message, budget.limit_reached_instructions].filter(Boolean).join("\n"),
    link: {
      href: cloudSettingsUrl(backend, "/settings/your-budget", orgId),
      label: t(I18nKey.ERROR$BUDGET_VIEW_YOUR_BUDGET),
      openInNewTab: !getLockedCloudHost(),
    },
  };
}
