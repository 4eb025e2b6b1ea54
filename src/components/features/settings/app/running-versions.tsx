/*
 * Lists the versions of the client's own packages next to those reported by the active backend and
 * its automation service. The former are constants and show at once; the latter come from
 * useRunningVersions and fill in when its queries answer. The refresh button runs both queries
 * again and is disabled meanwhile.
 */
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { AGENT_TAVREL_CLIENT_VERSION, AGENT_TAVREL_PACKAGE_NAME } from "#/api/client-source.ts";
import {
  AGENT_SERVER_CLIENT_PACKAGE_VERSION,
  EXTENSIONS_PACKAGE_VERSION,
} from "#/api/package-versions.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { SettingsSection } from "./settings-section.tsx";
import { useRunningVersions } from "./use-running-versions.ts";

/** What somebody who reports a fault is asked for. */
export function RunningVersions() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Only changes the name of one row: a cloud is listed under a translated label, anything else as
  // velquin-agent-server.
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const { backendVersions, automationVersions, isLoading, isFetching, refetch } =
    useRunningVersions();
  // Pairs of name and version. The name is also the React key, so it must be unique; that is why
  // the second SDK row carries "(automation)". Optional chaining leaves a version undefined until
  // its query has data, and also when that query fails.
  const rows = [
    [AGENT_TAVREL_PACKAGE_NAME, AGENT_TAVREL_CLIENT_VERSION],
    ["@velquin/agent-server-client", AGENT_SERVER_CLIENT_PACKAGE_VERSION],
    ["@velquin/extensions", EXTENSIONS_PACKAGE_VERSION],
    [
      isCloud ? t(I18nKey.SETTINGS$RUNNING_VERSIONS_CLOUD_SERVICE) : "velquin-agent-server",
      backendVersions?.serviceVersion,
    ],
    ["velquin-sdk", backendVersions?.sdkVersion],
    ["velquin-tools", backendVersions?.toolsVersion],
    ["velquin-workspace", backendVersions?.workspaceVersion],
    ["velquin-automation", automationVersions?.packageVersion],
    ["velquin-sdk (automation)", automationVersions?.sdkVersion],
  ];
  // A missing version has two looks. During the first load the cell stays empty, since false
  // renders nothing, and afterwards it says that none was reported. As isLoading covers both
  // queries, a backend that fails early still has empty cells until the automation query is done
  // too. A refresh sets only isFetching, so the icon spins while the old versions stay in place.
  return (
    <SettingsSection
      testId="running-versions"
      title={t(I18nKey.SETTINGS$RUNNING_VERSIONS_TITLE)}
      description={t(I18nKey.SETTINGS$RUNNING_VERSIONS_DESCRIPTION)}
      action={
        <button
          type="button"
          aria-label={t(I18nKey.BUTTON$REFRESH)}
          aria-busy={isFetching}
          disabled={isFetching}
          onClick={() => void refetch()}
          className={cn(formControlMutedIconButtonClassName, "size-9 shrink-0")}
        >
          <RefreshCw
            className={cn("size-4", isFetching && "animate-spin motion-reduce:animate-none")}
            aria-hidden
          />
        </button>
      }
    >
      <p role="status" className="text-muted text-sm empty:hidden">
        {isLoading && t(I18nKey.SETTINGS$RUNNING_VERSIONS_CHECKING)}
      </p>
      <dl className="grid grid-cols-[minmax(0,1fr)_auto] gap-x-4 gap-y-1.5 text-sm">
        {rows.map(([name, version]) => (
          <div key={name} className="contents">
            <dt className="text-muted wrap-anywhere">
              <bdi>{name}</bdi>
            </dt>
            <dd className="text-end wrap-anywhere">
              {version ?? (!isLoading && t(I18nKey.SETTINGS$RUNNING_VERSIONS_NOT_REPORTED))}
            </dd>
          </div>
        ))}
      </dl>
    </SettingsSection>
  );
}
