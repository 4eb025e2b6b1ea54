/*
 * Draws the card of one installed app: title, switch, pills, origin, the state of its backend and
 * the buttons in the footer. Turning the app off and updating it are done here through mutations,
 * while enabling and uninstalling are left to the caller. As long as the app is busy, the switch
 * and both buttons are disabled. Why it failed to start is read from the extension pages store and
 * shown only while the app is on.
 */
import { useTranslation } from "react-i18next";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { TavrelExtensionIcon } from "#/components/blocks/tavrel-extensions/tavrel-extension-icon.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useIsExtensionBusy } from "#/hooks/extensions/use-is-extension-busy.ts";
import type { InstalledTavrelExtension } from "#/hooks/tavrel-extensions/use-installed-tavrel-extensions.ts";
import {
  useRefreshTavrelExtension,
  useSetTavrelExtensionEnabled,
} from "#/hooks/tavrel-extensions/use-tavrel-extension-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useExtensionPagesStore } from "#/stores/extension-pages-store.ts";
import { startExtensionAnew } from "#/stores/extension-starts.ts";
import { ToggleSwitch } from "#/ui/toggle-switch.tsx";
import {
  extensionModuleCardPillClassName,
  extensionModuleCardSurfaceClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { AppBackendPanel } from "./app-backend-panel.tsx";
import { AppOrigin } from "./app-origin.tsx";
import { getAppTitle } from "./get-app-title.ts";

/** Says why an app that is enabled doesn't run. */
function StartFailure({ name }: { name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The name comes from the app, so a plain index won't do: errors["constructor"] would find what
  // every ordinary object inherits, which is no reason at all.
  const reason = useExtensionPagesStore(({ errors }) => getOwn(errors, name));
  // Only undefined means that there was no failure. An empty reason would still show the alert
  // with its button for another try.
  if (reason === undefined) return null;
  return (
    <ErrorAlert className="flex flex-wrap items-center justify-between gap-2">
      <bdi className="min-w-0">{reason}</bdi>
      <BrandButton type="button" variant="secondary" onClick={() => startExtensionAnew(name)}>
        {t(I18nKey.BUTTON$RETRY)}
      </BrandButton>
    </ErrorAlert>
  );
}

type AppCardProps = {
  extension: InstalledTavrelExtension;
  /**
   * The card itself changes nothing when the switch is turned on; whatever enabling takes is up to
   * the caller.
   */
  onEnable: () => void;
  /**
   * Undefined leaves out the uninstall button. The property isn't optional, so each caller has to
   * say which it wants.
   */
  onUninstall: (() => void) | undefined;
};

export function AppCard({ extension, onEnable, onUninstall }: AppCardProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // On a cloud there is no update button, and the footer appears only if the app can be
  // uninstalled.
  const canUpdate = useActiveBackend().backend.kind !== "cloud";
  // Used only for turning the app off, as the switch calls onEnable for the other direction.
  const { mutate: setEnabled } = useSetTavrelExtensionEnabled();
  const { mutate: update } = useRefreshTavrelExtension();
  const isBusy = useIsExtensionBusy("app", extension);
  // The two flags are used apart: isOn decides what the switch, the first pill and the start
  // failure show, while enabled is part of the backend panel's key, so that a change of it makes
  // React mount the panel anew.
  const { name, version, isOn, enabled, installed_at, manifest } = extension;
  const title = getAppTitle(extension);
  // With || an empty description counts as missing too, and the one in the manifest takes its
  // place. If that is empty as well, the paragraph is left out.
  const description = extension.description || manifest.description;
  // A manifest may contribute nothing. The empty list then drops the pill with the count as well
  // as those with the titles.
  const pages = manifest.contributes?.pages ?? [];
  // An enabled app of version 1.2.0 with the pages Board and Log gets five pills: its state, its
  // version, the count of 2 pages, Board and Log. Two pages may share a title, which is why the
  // ids made from these texts below begin with the index.
  const pills = [
    t(isOn ? I18nKey.SETTINGS$SKILLS_ENABLED : I18nKey.SETTINGS$SKILLS_DISABLED),
    t(I18nKey.SETTINGS$SKILLS_VERSION, { version }),
    ...(pages.length > 0 ? [`${t(I18nKey.SETTINGS$APPS_PAGES)}: ${pages.length}`] : []),
    ...pages.map((page) => page.title),
  ];

  return (
    <article
      data-testid={`tavrel-extension-card-${name}`}
      aria-label={title}
      aria-busy={isBusy}
      className={cn(extensionModuleCardSurfaceClassName, "flex min-w-0 flex-col gap-3 p-4 text-sm")}
    >
      <div className="flex min-w-0 items-start gap-3">
        <TavrelExtensionIcon extension={extension} size={20} className="mt-0.5" />
        <h3 className="text-contrast flex min-w-0 flex-1 font-medium">
          <TruncatedText>{title}</TruncatedText>
        </h3>
        <ToggleSwitch
          enabled={isOn}
          label={t(isOn ? I18nKey.COMMON$DISABLE_NAMED : I18nKey.COMMON$ENABLE_NAMED, {
            name: title,
          })}
          disabled={isBusy}
          className="disabled:cursor-not-allowed disabled:opacity-50"
          onToggle={() => (isOn ? setEnabled({ name, installed_at, enabled: false }) : onEnable())}
        />
      </div>
      {description && (
        <p dir="auto" className="text-muted wrap-anywhere">
          {description}
        </p>
      )}
      <SkillCardPillRow
        testId={`tavrel-extension-pills-${name}`}
        pills={pills.map((text, index) => ({
          id: `${index} ${text}`,
          content: (
            <span className={extensionModuleCardPillClassName}>
              <bdi className="truncate">{text}</bdi>
            </span>
          ),
        }))}
      />
      <AppOrigin extension={extension} />
      {isOn && <StartFailure name={name} />}
      {manifest.backend && (
        // It has just been started or ended, which the panel would only learn some seconds later.
        <AppBackendPanel
          key={`${installed_at} ${enabled}`}
          name={name}
          requiredSecrets={manifest.backend.secret_refs}
        />
      )}
      {(canUpdate || onUninstall) && (
        <footer className="mt-auto flex flex-wrap items-center gap-3">
          {canUpdate && (
            <BrandButton
              type="button"
              variant="secondary"
              testId={`tavrel-extension-refresh-${name}`}
              ariaLabel={t(I18nKey.SETTINGS$PLUGINS_REFRESH_NAMED, { name: title })}
              isDisabled={isBusy}
              onClick={() => update(extension)}
            >
              {t(I18nKey.SETTINGS$PLUGINS_REFRESH)}
            </BrandButton>
          )}
          {onUninstall && (
            <BrandButton
              type="button"
              variant="ghost-danger"
              testId={`tavrel-extension-uninstall-${name}`}
              ariaLabel={t(I18nKey.SETTINGS$PLUGINS_UNINSTALL_NAMED, { name: title })}
              isDisabled={isBusy}
              onClick={onUninstall}
            >
              {t(I18nKey.SETTINGS$PLUGINS_UNINSTALL)}
            </BrandButton>
          )}
        </footer>
      )}
    </article>
  );
}
