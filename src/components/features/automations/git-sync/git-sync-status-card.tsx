import {
  FolderGit2,
  GitBranch,
  GitCommitHorizontal,
  History,
  PencilLine,
  RefreshCw,
} from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  ConfigField,
  SettingsSectionCard,
} from "#/components/blocks/automations/settings-section-card.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgClock } from "#/icons/clock.tsx";
import { SvgFolder } from "#/icons/folder.tsx";
import type { GitSyncStatus } from "#/types/automation.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { GitSyncActivity } from "./git-sync-activity.ts";
import { GitSyncActivityRow } from "./git-sync-activity-row.tsx";
import { getRepositoryWebUrl, redactRepositoryUrl } from "./repository-address.ts";
import { TimeAgo } from "./time-ago.tsx";

const COMMIT_LENGTH = 7;

function Pill({ isOn, on, off }: { isOn: boolean; on: string; off: string }) {
  return (
    <span
      className={cn(
        "rounded-full px-2 py-0.5 text-xs font-medium",
        isOn ? statusToneBadgeClassName.success : "bg-surface-raised text-muted",
      )}
    >
      {isOn ? on : off}
    </span>
  );
}

function Repository({ address }: { address: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const page = getRepositoryWebUrl(address);
  const shown = <bdi>{redactRepositoryUrl(address)}</bdi>;
  if (!address.trim()) return t(I18nKey.AUTOMATIONS$GIT_SYNC$NOT_CONFIGURED);
  if (!page) return shown;
  return (
    <a
      href={page}
      target="_blank"
      rel="noopener noreferrer"
      className="underline hover:no-underline"
    >
      {shown}
    </a>
  );
}

type GitSyncStatusCardProps = {
  status: GitSyncStatus;
  activity: GitSyncActivity;
  isSyncing: boolean;
  onSyncNow: () => void;
};

/** Where the automations are kept, and how far git has them. */
export function GitSyncStatusCard({
  status,
  activity,
  isSyncing,
  onSyncNow,
}: GitSyncStatusCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { interval_seconds: interval, last_synced_commit: commit } = status;
  const neverSynced = t(I18nKey.AUTOMATIONS$GIT_SYNC$NEVER_SYNCED);
  return (
    <SettingsSectionCard
      icon={GitBranch}
      title={t(I18nKey.AUTOMATIONS$GIT_SYNC$STATUS_TITLE)}
      testId="git-sync-status"
    >
      <div className="flex flex-wrap items-center gap-2">
        <Pill
          isOn={status.enabled}
          on={t(I18nKey.AUTOMATIONS$GIT_SYNC$ENABLED)}
          off={t(I18nKey.AUTOMATIONS$GIT_SYNC$DISABLED)}
        />
        <Pill
          isOn={status.encryption_enabled}
          on={t(I18nKey.AUTOMATIONS$GIT_SYNC$ENCRYPTED)}
          off={t(I18nKey.AUTOMATIONS$GIT_SYNC$NOT_ENCRYPTED)}
        />
        <BrandButton
          type="button"
          variant="secondary"
          className="ms-auto"
          isDisabled={!status.enabled || isSyncing}
          onClick={onSyncNow}
          startContent={
            <RefreshCw
              className={cn("size-4", isSyncing && "animate-spin motion-reduce:animate-none")}
              aria-hidden
            />
          }
        >
          {t(
            isSyncing
              ? I18nKey.AUTOMATIONS$GIT_SYNC$SYNCING
              : I18nKey.AUTOMATIONS$GIT_SYNC$SYNC_NOW,
          )}
        </BrandButton>
      </div>
      <GitSyncActivityRow activity={activity} pendingCount={status.dirty_count} />
      <div className="grid gap-4 sm:grid-cols-2">
        <ConfigField icon={FolderGit2} label={t(I18nKey.AUTOMATIONS$GIT_SYNC$REPOSITORY)}>
          <Repository address={status.repo_url ?? ""} />
        </ConfigField>
        <ConfigField icon={GitBranch} label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_BRANCH)}>
          <bdi>{status.branch}</bdi>
        </ConfigField>
        <ConfigField icon={SvgFolder} label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_PATH)}>
          <bdi>{status.path}</bdi>
        </ConfigField>
        <ConfigField
          icon={GitCommitHorizontal}
          label={t(I18nKey.AUTOMATIONS$GIT_SYNC$LAST_SYNCED_COMMIT)}
        >
          {commit ? (
            <code className="font-mono">{commit.slice(0, COMMIT_LENGTH)}</code>
          ) : (
            neverSynced
          )}
        </ConfigField>
        <ConfigField icon={History} label={t(I18nKey.AUTOMATIONS$GIT_SYNC$LAST_SYNCED_AT)}>
          {status.last_synced_at ? <TimeAgo time={status.last_synced_at} /> : neverSynced}
        </ConfigField>
        <ConfigField icon={SvgClock} label={t(I18nKey.AUTOMATIONS$GIT_SYNC$FIELD_INTERVAL)}>
          {interval > 0
            ? t(I18nKey.AUTOMATIONS$GIT_SYNC$EVERY_N_SECONDS, { count: interval })
            : t(I18nKey.AUTOMATIONS$GIT_SYNC$MANUAL_ONLY)}
        </ConfigField>
        <ConfigField icon={PencilLine} label={t(I18nKey.AUTOMATIONS$GIT_SYNC$PENDING_CHANGES)}>
          <span className={cn(status.dirty_count > 0 && "text-warning")}>{status.dirty_count}</span>
        </ConfigField>
      </div>
    </SettingsSectionCard>
  );
}
