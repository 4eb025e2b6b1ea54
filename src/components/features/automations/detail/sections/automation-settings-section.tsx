/*
 * Renders the card with an automation's remaining settings, from the account it runs as to its
 * creation date. Most fields appear just when there is a value to show; the creation date is
 * always there. The factory field depends on whether the backend supports factories, and its name
 * is fetched by a small link component of its own.
 */
import { Bell, CalendarClock, CircleUserRound, Folder, Settings, UserPen } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  ConfigField,
  SettingsSectionCard,
} from "#/components/blocks/automations/settings-section-card.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useFactoriesSupport, useFactory } from "#/hooks/factories/use-factories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgClock } from "#/icons/clock.tsx";
import { SvgLock } from "#/icons/lock.tsx";
import type { Automation } from "#/types/automation.ts";
import { factoryPath } from "#/utils/automations/factory-paths.ts";
import { formatDurationMs } from "#/utils/automations/run-summary.ts";
import { formatDate } from "#/utils/data/format-relative-time.ts";
import { useRunsAs } from "./use-runs-as.ts";

/**
 * A component of its own, so that the factory is queried just when there is an id; a hook couldn't
 * be called conditionally in the section itself.
 */
function FactoryLink({ id }: { id: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: factory, isLoading } = useFactory(id);
  // The target needs nothing but the id, so the link already works while the name is loading. If
  // no name arrives, a general label takes its place.
  return (
    <NavigationLink to={factoryPath(id)} className="underline underline-offset-2">
      <bdi>
        {factory?.name ??
          t(isLoading ? I18nKey.HOME$LOADING : I18nKey.AUTOMATIONS$CHANGE_FACTORY_TARGET)}
      </bdi>
    </NavigationLink>
  );
}

type AutomationSettingsSectionProps = {
  automation: Automation;
  /** Absent for those who may not move it. */
  onChangeFactory?: (() => void) | undefined;
};

export function AutomationSettingsSection({
  automation,
  onChangeFactory,
}: AutomationSettingsSectionProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The badge for a service account sits inside the field for runsAs, so isService has no effect
  // without a name.
  const { runsAs, isService, createdBy } = useRunsAs(automation);
  // Governs the whole field, including the button for moving: onChangeFactory alone doesn't bring
  // it up.
  const hasFactories = useFactoriesSupport().isSupported;
  // The factory_id may be empty; the field then says that there is none and can still offer the
  // button.
  const { factory_id, visibility, timeout, notification, created_at } = automation;
  // Visibility is mentioned for private automations alone, so its absence means some other value.
  // The timeout is tested with Boolean because React would print a bare 0 from the && expression.
  // It is multiplied by 1000 for a formatter that takes milliseconds, so 90 is passed on as 90000.
  // Names and the notification text stand in bdi, so that their writing direction doesn't disturb
  // the badge or button beside them.
  return (
    <SettingsSectionCard
      icon={Settings}
      title={t(I18nKey.AUTOMATIONS$SECTION$SETTINGS)}
      testId="automation-settings"
    >
      <div className="grid gap-4 sm:grid-cols-2">
        {runsAs && (
          <ConfigField icon={CircleUserRound} label={t(I18nKey.AUTOMATIONS$DETAIL$RUNS_AS)}>
            <bdi>{runsAs}</bdi>
            {isService && (
              <abbr
                title={t(I18nKey.AUTOMATIONS$SERVICE_ACCOUNT_LABEL)}
                className="bg-surface-raised text-muted ms-2 rounded-full px-2 py-0.5 text-xs no-underline"
              >
                {t(I18nKey.AUTOMATIONS$SERVICE_ACCOUNT_BADGE)}
              </abbr>
            )}
          </ConfigField>
        )}
        {createdBy && (
          <ConfigField icon={UserPen} label={t(I18nKey.AUTOMATIONS$DETAIL$CREATED_BY)}>
            <bdi>{createdBy}</bdi>
          </ConfigField>
        )}
        {hasFactories && (
          <ConfigField icon={Folder} label={t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_TARGET)}>
            {factory_id ? (
              <FactoryLink id={factory_id} />
            ) : (
              t(I18nKey.AUTOMATIONS$CHANGE_FACTORY_NONE)
            )}
            {onChangeFactory && (
              <button
                type="button"
                onClick={onChangeFactory}
                className="text-muted hover:text-contrast ms-2 cursor-pointer text-xs underline"
              >
                {t(I18nKey.AUTOMATIONS$CHANGE_FACTORY)}
              </button>
            )}
          </ConfigField>
        )}
        {visibility === "private" && (
          <ConfigField icon={SvgLock} label={t(I18nKey.AUTOMATION_SETUP$VISIBILITY)}>
            {t(I18nKey.AUTOMATION_SETUP$VISIBILITY_PRIVATE)}
          </ConfigField>
        )}
        {Boolean(timeout) && (
          <ConfigField icon={SvgClock} label={t(I18nKey.AUTOMATIONS$DETAIL$TIMEOUT)}>
            {formatDurationMs(Number(timeout) * 1000)}
          </ConfigField>
        )}
        {notification && (
          <ConfigField icon={Bell} label={t(I18nKey.AUTOMATIONS$DETAIL$NOTIFICATION)}>
            <bdi>{notification}</bdi>
          </ConfigField>
        )}
        <ConfigField icon={CalendarClock} label={t(I18nKey.AUTOMATIONS$DETAIL$CREATED)}>
          {formatDate(created_at, i18n.language)}
        </ConfigField>
      </div>
    </SettingsSectionCard>
  );
}
