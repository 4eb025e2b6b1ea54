/*
 * Asks the user about the plugins of a link, lets them change parameters and schedule, and hands
 * the result to the caller. The edits live in state, while the plugins shown are worked out at
 * each render by laying them over the defaults from the preflight. Everything else follows from
 * that result: the title, the sources to trust, which plugins get a form and whether the answer is
 * open. The same dialog serves a conversation and an installation, which differ by the
 * installation prop.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatList } from "#/i18n/format-list.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import type { CronTrigger } from "#/types/automation.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { hasPluginParameters } from "#/utils/extensions/has-plugin-parameters.ts";
import type { PluginPreflight } from "#/utils/extensions/read-plugin-preflight.ts";
import { getPluginDisplayName } from "#/utils/extensions/plugin-reference.ts";
import { getPluginSourceLabel } from "./get-plugin-source-label.ts";
import { isEmptyValue } from "./build-install-request.ts";
import { fillInDefaults } from "./fill-in-defaults.ts";
import { LaunchDialog } from "./launch-dialog.tsx";
import { PluginCard } from "./plugin-card.tsx";
import { PluginParametersSection } from "./plugin-parameters-section.tsx";
import { type Schedule, ScheduleFields } from "./schedule-fields.tsx";

type PluginLaunchModalProps = {
  plugins: LaunchPlugin[];
  message: string;
  /** Whether the active backend takes any. */
  areParametersSupported: boolean;
  /** For an automation: what its plugin says of the program that it brings, if anything. */
  installation?: { preflight: PluginPreflight | null; isLoading: boolean };
  isBusy: boolean;
  /**
   * Gets the plugins with defaults and edits merged in, not those of the link. The trigger is null
   * where the plugin suggests no schedule.
   */
  onStart: (plugins: LaunchPlugin[], trigger: CronTrigger | null) => void;
  onClose: () => void;
};

/**
 * Decides between a form and a plain card. An empty record has nothing to edit and counts as none.
 */
const hasFields = ({ parameters }: LaunchPlugin) =>
  isRecord(parameters) && Object.keys(parameters).length > 0;

/** Shows the plugins that a link would give to an agent, or the one that it would install. */
export function PluginLaunchModal({
  plugins: linked,
  message,
  areParametersSupported,
  installation,
  isBusy,
  onStart,
  onClose,
}: PluginLaunchModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Takes the link's plugins at the first render only, so a later change of the prop does not
  // overwrite what the user has typed.
  const [edited, setEdited] = useState(linked);
  const [editedSchedule, setEditedSchedule] = useState<Schedule>();
  // Without an installation, or before its preflight is there, the list of fields is empty: no
  // defaults are added and nothing is required.
  const { fields = [], description, suggestedTrigger } = installation?.preflight ?? {};
  // Done at each render because the fields may arrive after the first one. With a default of 3, a
  // link that brings 5 keeps 5, and a value that the user has emptied stays undefined instead of
  // going back to 3.
  const plugins = edited.map((plugin) => fillInDefaults(plugin, fields));
  const [isTrusted, setIsTrusted] = useState(false);
  const [first, ...others] = plugins;
  const title =
    first && others.length === 0
      ? t(I18nKey.LAUNCH$MODAL_TITLE_NAMED, { name: getPluginDisplayName(first) })
      : t(I18nKey.LAUNCH$MODAL_TITLE_GENERIC);
  const sources = [...new Set(plugins.map(({ source }) => getPluginSourceLabel(source)))];
  const isUnsupported = !areParametersSupported && hasPluginParameters(plugins);
  // False and 0 count as answers, since only null, undefined and an empty string are empty. A
  // required checkbox without a default starts as false and so does not hold up the answer.
  const isIncomplete = fields.some(
    ({ key, isRequired }) =>
      isRequired && plugins.some(({ parameters }) => isEmptyValue(parameters?.[key])),
  );
  // Edits lie over the suggestion, so parts that the user has not touched keep their suggested
  // values. Without a suggestion this stays falsy and no schedule is shown.
  const trigger = suggestedTrigger && { ...suggestedTrigger, ...editedSchedule };
  // Looks at the merged plugins, so one without values in the link still moves from a card to a
  // form once the preflight names a required field or a default.
  const withoutFields = plugins.filter((plugin) => !hasFields(plugin));

  // The answer also waits for the preflight, as the required fields and the schedule are not known
  // before it.
  return (
    <LaunchDialog
      title={title}
      message={message}
      isDisabled={!isTrusted || isUnsupported || isIncomplete || installation?.isLoading}
      isBusy={isBusy}
      onStart={() => onStart(plugins, trigger ?? null)}
      {...(installation && { startLabel: t(I18nKey.LAUNCH$INSTALL_AUTOMATION) })}
      onClose={onClose}
      testId="plugin-launch-modal"
    >
      {installation?.isLoading && withoutFields.length === plugins.length && (
        <p role="status" className="text-muted flex items-center gap-2 text-sm">
          <LoadingSpinner size="small" />
          {t(I18nKey.LAUNCH$PREFLIGHT_LOADING)}
        </p>
      )}
      {plugins.map(
        (plugin, index) =>
          hasFields(plugin) && (
            <PluginParametersSection
              // Shown anew, and open, once the plugin has said what it takes.
              key={`${index} ${fields.length}`}
              plugin={plugin}
              fields={fields}
              onParametersChange={(parameters) =>
                setEdited(plugins.with(index, { ...plugin, parameters }))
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
      {description && (
        <p className="text-sm wrap-anywhere whitespace-pre-wrap">
          <RevealedText>{description}</RevealedText>
        </p>
      )}
      {trigger && <ScheduleFields value={trigger} onChange={setEditedSchedule} />}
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
