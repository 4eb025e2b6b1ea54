/*
 * Shows the installed apps as a grid of cards, or whatever stands in its place while there is no
 * grid to show. AppList reads the support state and the installed list from hooks and then leaves
 * by the first return that fits: unsupported backend, unsupported error from the request,
 * placeholder, error with retry, empty text, grid. It holds no state and changes nothing itself;
 * enabling and uninstalling go to the parent's callbacks together with the extension concerned.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import {
  isTavrelExtensionsUnsupportedError,
  TavrelExtensionsUnsupportedError,
} from "#/api/tavrel-extensions/tavrel-extensions-unsupported-error.ts";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useInstalledTavrelExtensions } from "#/hooks/tavrel-extensions/use-installed-tavrel-extensions.ts";
import { useTavrelExtensionsSupport } from "#/hooks/tavrel-extensions/use-tavrel-extensions-support.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  extensionModuleCardGridClassName,
  extensionModuleCardGridContainerClassName,
  extensionModuleCardSurfaceClassName,
  extensionModuleEmptyStateClassName,
} from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { AppCard } from "./app-card.tsx";

function Unavailable({ reason }: { reason: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div
      data-testid="tavrel-extensions-unavailable"
      className={cn(extensionModuleEmptyStateClassName, "flex flex-col gap-1 text-sm")}
    >
      <h3 className="text-contrast font-medium">{t(I18nKey.SETUP$UNAVAILABLE_TITLE)}</h3>
      <p className="text-muted">
        <bdi>{reason}</bdi>
      </p>
    </div>
  );
}

/**
 * Draws two blank cards with the same grid and surface classes as the real ones, so that the
 * layout stays alike when the list arrives.
 */
function Placeholder() {
  return (
    <div data-testid="tavrel-extensions-loading" className={extensionModuleCardGridClassName}>
      {[1, 2].map((card) => (
        <div
          key={card}
          className={cn(
            extensionModuleCardSurfaceClassName,
            "h-36 animate-pulse motion-reduce:animate-none",
          )}
        />
      ))}
    </div>
  );
}

type AppListProps = {
  onEnable: (extension: TavrelExtension) => void;
  /** Absent where the user may not do it. */
  onUninstall: ((extension: TavrelExtension) => void) | undefined;
};

export function AppList({ onEnable, onUninstall }: AppListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isCloud = useActiveBackend().backend.kind === "cloud";
  const { isSupported, isLoading } = useTavrelExtensionsSupport();
  const { data: extensions, error, refetch } = useInstalledTavrelExtensions();

  // Support is judged before the list, and not until its own check has ended; without `!isLoading`
  // a backend still being asked would be called unavailable. The error is built for its message
  // alone and is not thrown.
  if (!isSupported && !isLoading) {
    const { message } = new TavrelExtensionsUnsupportedError(
      isCloud ? "cloud-backend" : "no-backend",
    );
    return <Unavailable reason={message} />;
  }
  // The request may report missing support as well. This stands before the look at `extensions`,
  // so such an error wins even over a list that is there.
  if (isTavrelExtensionsUnsupportedError(error)) return <Unavailable reason={error.message} />;
  // An error counts here only if there is no list. With a list at hand, a failed request leaves
  // the cards on screen.
  if (!extensions) {
    if (!error) return <Placeholder />;
    return (
      <SettingsNotice
        testId="tavrel-extensions-error"
        text={getRequestErrorMessage(error, t(I18nKey.ERROR$GENERIC))}
        onRetry={refetch}
      />
    );
  }
  if (extensions.length === 0) {
    return (
      <p className={cn(extensionModuleEmptyStateClassName, "text-muted text-sm")}>
        {t(I18nKey.SETTINGS$APPS_EMPTY)}
      </p>
    );
  }
  // `onUninstall` is wrapped only where it exists, so a card gets `undefined`, not a function that
  // does nothing, when the user may not uninstall.
  return (
    <div className={extensionModuleCardGridContainerClassName}>
      <div className={extensionModuleCardGridClassName}>
        {extensions.map((extension) => (
          <AppCard
            key={extension.name}
            extension={extension}
            onEnable={() => onEnable(extension)}
            onUninstall={onUninstall && (() => onUninstall(extension))}
          />
        ))}
      </div>
    </div>
  );
}
