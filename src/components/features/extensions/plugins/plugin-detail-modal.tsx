/*
 * Shows all that is known of one plugin in a modal, with the actions that its status allows.
 * PluginDetailModal splits the row among small parts: pills, switch, skills, files and buttons.
 * None of them copies the row into state, so what they show changes when the caller passes a new
 * row. The busy flag is read once here and given to the switch and the buttons of an installed
 * plugin, while the install button asks for it itself. Uninstalling is the one change that closes
 * the modal when it succeeds.
 */
import { useTranslation } from "react-i18next";
import { SkillIconBadge } from "#/components/blocks/skills/skill-icon-badge.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { BaseModalTitle } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { useIsExtensionBusy } from "#/hooks/extensions/use-is-extension-busy.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import {
  useRefreshPlugin,
  useSetPluginEnabled,
  useUninstallPlugin,
} from "#/hooks/plugins/use-plugin-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { buildPluginLaunchPath } from "#/utils/extensions/build-plugin-launch-path.ts";
import { hideAddressSecrets } from "#/utils/extensions/hide-address-secrets.ts";
import { InstallPluginButton } from "./install-plugin-button.tsx";
import { PluginFilesSection } from "./plugin-files-section.tsx";
import type { PluginRow } from "./plugin-rows.ts";

type PluginProps = { plugin: PluginRow };

/**
 * The value stands apart from the label in a bdi element, so that a branch or folder name in
 * another writing direction can't reorder the label. Long values wrap within the pill instead of
 * widening the modal.
 */
const Pill = ({ label, value }: { label: string; value?: string }) => (
  <li className={cn(extensionModuleCardPillClassName, "gap-1 wrap-anywhere whitespace-normal")}>
    {label}
    {value && <bdi>{value}</bdi>}
  </li>
);

/**
 * Each pill depends on its own field, so a row may give any number of them. For a local plugin
 * with version "2" there are two: the local mark and the version. With none, the list has no
 * children and its class hides it, which also saves the gap it would take up.
 */
function PluginPills({ plugin: { status, version, ref, repo_path } }: PluginProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ul className="flex flex-wrap gap-1.5 empty:hidden">
      {status === "local" && <Pill label={t(I18nKey.SETTINGS$PLUGINS_FILTER_LOCAL)} />}
      {version && <Pill label={t(I18nKey.SETTINGS$SKILLS_VERSION, { version })} />}
      {ref && <Pill label={t(I18nKey.SETTINGS$PLUGINS_REF_LABEL)} value={ref} />}
      {repo_path && <Pill label={t(I18nKey.SETTINGS$PLUGINS_REPO_PATH_LABEL)} value={repo_path} />}
    </ul>
  );
}

/**
 * Meant for installed plugins only, since the other rows carry enabled as false without having
 * anything to switch.
 */
function PluginSwitch({ plugin: { name, enabled }, isBusy }: PluginProps & { isBusy: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate: setEnabled } = useSetPluginEnabled();
  // The position and the label both come from the row, not from the click: after a toggle they
  // change once a row with the new value arrives. Until then the busy flag is what can hold off a
  // second click.
  return (
    <SettingsSwitch
      testId={`plugin-modal-toggle-${name}`}
      togglePosition="right"
      isToggled={enabled}
      isDisabled={isBusy}
      onToggle={(isOn) => setEnabled({ name, enabled: isOn })}
    >
      {t(enabled ? I18nKey.SETTINGS$SKILLS_ENABLED : I18nKey.SETTINGS$SKILLS_DISABLED)}
    </SettingsSwitch>
  );
}

/**
 * The caller leaves this out for a missing or empty list, as the heading would otherwise stand
 * above nothing. Skill names serve as keys and so have to differ within a plugin.
 */
function PluginSkills({ skills }: { skills: NonNullable<PluginRow["skills"]> }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <section className="flex flex-col gap-3">
      <h3 className="text-contrast text-sm font-medium">
        {t(I18nKey.SETTINGS$PLUGINS_SKILLS_IN_BUNDLE)}
      </h3>
      <ul className="flex flex-col gap-3">
        {skills.map(({ name, description }) => (
          <li
            key={name}
            data-testid={`plugin-bundled-skill-${name}`}
            className="flex min-w-0 gap-3 text-sm wrap-anywhere"
          >
            <SkillIconBadge name={name} />
            <div className="min-w-0">
              <p className="text-contrast font-medium">{name}</p>
              <p className="text-muted">
                <bdi>{description}</bdi>
              </p>
            </div>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Refreshing is done here, but uninstalling is handed in, because its success has to close the
 * modal, and by then these buttons may be unmounted. Both are disabled while the plugin is busy,
 * so that neither starts on top of another change to it.
 */
function InstalledPluginButtons({
  plugin: { name },
  isBusy,
  onUninstall,
}: PluginProps & { isBusy: boolean; onUninstall: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Takes the name alone and needs no callback: the modal stays open and shows the refreshed row
  // when it comes in.
  const { mutate: refresh } = useRefreshPlugin();
  return (
    <>
      <BrandButton
        type="button"
        variant="secondary"
        testId={`plugin-detail-refresh-${name}`}
        isDisabled={isBusy}
        onClick={() => refresh(name)}
      >
        {t(I18nKey.SETTINGS$PLUGINS_REFRESH)}
      </BrandButton>
      <BrandButton
        type="button"
        variant="secondary"
        testId={`plugin-detail-uninstall-${name}`}
        isDisabled={isBusy}
        onClick={onUninstall}
      >
        {t(I18nKey.SETTINGS$PLUGINS_UNINSTALL)}
      </BrandButton>
    </>
  );
}

/** What a plugin brings, and what can be done with it. */
export function PluginDetailModal({ plugin, onClose }: PluginProps & { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  // Asked by plugin, as on its card, so that the modal and the card agree on whether something is
  // under way.
  const isBusy = useIsExtensionBusy("plugin", plugin);
  // Not with its button, which is gone by then where the catalogue still has the plugin.
  const { mutate: uninstall } = useUninstallPlugin();
  // The status picks the controls: an installed plugin gets the switch, refresh and uninstall, an
  // available one gets install, a local one none of these. Starting a conversation depends on the
  // source instead, whatever the status. Files need both a folder and a list that isn't empty,
  // because each file is read by the folder and its path. So a local row with only a name and a
  // folder offers nothing but closing.
  const { name, status, source, ref, repo_path, description, skills, path, files } = plugin;
  // Secrets are hidden only in the source as displayed. The launch path is built from the row's
  // own source, along with its ref and folder, since a shortened address might not lead to the
  // plugin.
  return (
    <ModalBackdrop aria-label={name} onClose={onClose}>
      <ModalBody width="xl" className={MODAL_MAX_WIDTH_VIEWPORT}>
        <div
          data-testid="plugin-detail-modal"
          data-plugin-name={name}
          className="flex w-full min-w-0 flex-col gap-5"
        >
          <div className="flex flex-col gap-1 pe-8 wrap-anywhere">
            <BaseModalTitle title={name} />
            {source && (
              <p className="text-muted text-xs">
                <bdi>{hideAddressSecrets(source)}</bdi>
              </p>
            )}
          </div>
          {description && (
            <p className="text-sm wrap-anywhere">
              <bdi>{description}</bdi>
            </p>
          )}
          <PluginPills plugin={plugin} />
          {status === "installed" && <PluginSwitch plugin={plugin} isBusy={isBusy} />}
          {skills && skills.length > 0 && <PluginSkills skills={skills} />}
          {path && files && files.length > 0 && <PluginFilesSection folder={path} files={files} />}
          <div className="flex flex-wrap justify-end gap-2">
            {status === "installed" && (
              <InstalledPluginButtons
                plugin={plugin}
                isBusy={isBusy}
                onUninstall={() => uninstall(name, { onSuccess: onClose })}
              />
            )}
            {status === "available" && (
              <InstallPluginButton
                plugin={plugin}
                variant="secondary"
                testId={`plugin-detail-install-${name}`}
              />
            )}
            {source && (
              <BrandButton
                type="button"
                variant="primary"
                testId={`plugin-detail-start-conversation-${name}`}
                onClick={() => void navigate(buildPluginLaunchPath([{ source, ref, repo_path }]))}
              >
                {t(I18nKey.COMMON$START_CONVERSATION)}
              </BrandButton>
            )}
            <BrandButton
              type="button"
              variant="tertiary"
              testId="plugin-detail-modal-dismiss"
              onClick={onClose}
            >
              {t(I18nKey.BUTTON$CLOSE)}
            </BrandButton>
          </div>
        </div>
        <ModalCloseButton testId="plugin-detail-modal-close" onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}
