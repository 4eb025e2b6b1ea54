import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatList } from "#/i18n/format-list.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { hasPluginParameters } from "#/utils/extensions/has-plugin-parameters.ts";
import { getPluginDisplayName } from "#/utils/extensions/plugin-reference.ts";
import { getPluginSourceLabel } from "./get-plugin-source-label.ts";
import { LaunchDialog } from "./launch-dialog.tsx";
import { PluginCard } from "./plugin-card.tsx";
import { PluginParametersSection } from "./plugin-parameters-section.tsx";

type PluginLaunchModalProps = {
  plugins: LaunchPlugin[];
  message: string;
  /** Whether the active backend takes any. */
  areParametersSupported: boolean;
  isBusy: boolean;
  onStart: (plugins: LaunchPlugin[]) => void;
  onClose: () => void;
};

const hasFields = ({ parameters }: LaunchPlugin) =>
  isRecord(parameters) && Object.keys(parameters).length > 0;

/** Shows the plugins that a link would give to an agent. */
export function PluginLaunchModal({
  plugins: linked,
  message,
  areParametersSupported,
  isBusy,
  onStart,
  onClose,
}: PluginLaunchModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [plugins, setPlugins] = useState(linked);
  const [isTrusted, setIsTrusted] = useState(false);
  const [first, ...others] = plugins;
  const title =
    first && others.length === 0
      ? `${t(I18nKey.LAUNCH$MODAL_TITLE)} ${getPluginDisplayName(first)}`
      : t(I18nKey.LAUNCH$MODAL_TITLE_GENERIC);
  const sources = [...new Set(plugins.map(({ source }) => getPluginSourceLabel(source)))];
  const isUnsupported = !areParametersSupported && hasPluginParameters(plugins);
  const withoutFields = plugins.filter((plugin) => !hasFields(plugin));

  return (
    <LaunchDialog
      title={title}
      message={message}
      isDisabled={!isTrusted || isUnsupported}
      isBusy={isBusy}
      onStart={() => onStart(plugins)}
      onClose={onClose}
      testId="plugin-launch-modal"
    >
      {plugins.map(
        (plugin, index) =>
          hasFields(plugin) && (
            <PluginParametersSection
              key={index}
              plugin={plugin}
              onParametersChange={(parameters) =>
                setPlugins(plugins.with(index, { ...plugin, parameters }))
              }
            />
          ),
      )}
      {withoutFields.length > 0 && (
        <section className="flex flex-col gap-2">
          <h3 className="text-sm font-medium">
            {t(
              withoutFields.length < plugins.length
                ? I18nKey.LAUNCH$ADDITIONAL_PLUGINS
                : I18nKey.LAUNCH$PLUGINS,
            )}
          </h3>
          <ul className="flex flex-col gap-2">
            {withoutFields.map((plugin, index) => (
              <PluginCard key={index} plugin={plugin} />
            ))}
          </ul>
        </section>
      )}
      {isUnsupported && <ErrorAlert>{t(I18nKey.LAUNCH$PARAMETERS_UNSUPPORTED_LOCAL)}</ErrorAlert>}
      <label className="flex cursor-pointer items-start gap-2 text-sm">
        <input
          type="checkbox"
          className="mt-1 shrink-0"
          checked={isTrusted}
          onChange={({ target }) => setIsTrusted(target.checked)}
        />
        <span className="min-w-0 wrap-anywhere whitespace-pre-wrap">
          <RevealedText>
            {t(I18nKey.LAUNCH$TRUST_PLUGIN_CHECKBOX, { sources: formatList(sources) })}
          </RevealedText>
        </span>
      </label>
    </LaunchDialog>
  );
}
