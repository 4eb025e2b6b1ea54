/*
 * Chooses between an error, a spinner, a hint for an empty list and the rows themselves. It works
 * out which row is active and hands everything else through to the rows unchanged.
 */
import type { AgentProfileSummary } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type AgentProfileActions, AgentProfileRow } from "./agent-profile-row.tsx";

type AgentProfileListProps = AgentProfileActions & {
  /** Absent while the backend hasn't told them. */
  profiles: AgentProfileSummary[] | undefined;
  hasFailed: boolean;
  activeId: string | null | undefined;
  canManage: boolean;
};

export function AgentProfileList({
  profiles,
  hasFailed,
  activeId,
  ...rowProps
}: AgentProfileListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Profiles that are there win over a failure, so a list already loaded stays visible when a
  // later request fails.
  if (!profiles && hasFailed) {
    return <ErrorAlert>{t(I18nKey.SETTINGS$PROFILES_LOAD_ERROR)}</ErrorAlert>;
  }
  if (!profiles) return <LoadingSpinner size="large" className="mx-auto my-6" />;
  if (profiles.length === 0) {
    return <p className="text-muted text-sm">{t(I18nKey.SETTINGS$PROFILES_EMPTY)}</p>;
  }
  // A summary can lack an id. Its name then serves as the key, and it doesn't count as active,
  // even where activeId is undefined too.
  return (
    <ul
      data-testid="agent-profile-list"
      className="border-border-subtle divide-border-subtle divide-y rounded-lg border"
    >
      {profiles.map((profile) => (
        <AgentProfileRow
          {...rowProps}
          key={profile.id || profile.name}
          profile={profile}
          isActive={Boolean(profile.id) && profile.id === activeId}
        />
      ))}
    </ul>
  );
}
