/*
 * Shows a plugin as a section that folds, with its origin on top and one field for each of its
 * parameters. It holds no values itself: a change in a field goes up as a whole new set of
 * parameters and comes back through the plugin prop. Once the plugin has described its fields, the
 * section scrolls itself into view.
 */
import { ChevronDown } from "lucide-react";
import { useEffect, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { LaunchPlugin } from "#/types/app-conversation.ts";
import type { PluginSchemaField } from "#/utils/extensions/read-plugin-preflight.ts";
import { isMotionReduced } from "#/utils/browser/is-motion-reduced.ts";
import { cn } from "#/utils/cn.ts";
import { getPluginDisplayName } from "#/utils/extensions/plugin-reference.ts";
import { getPluginSourceLabel } from "./get-plugin-source-label.ts";
import { PluginParameterField } from "./plugin-parameter-field.tsx";

type PluginParametersSectionProps = {
  plugin: LaunchPlugin;
  /** What the plugin says of them. */
  fields: PluginSchemaField[];
  /**
   * Gets all parameters, not just the changed one. One that was emptied keeps its name with the
   * value undefined, so its field stays in place and the default does not return.
   */
  onParametersChange: (parameters: Record<string, unknown>) => void;
};

/** A plugin whose link brings values for it, which the user may change. */
export function PluginParametersSection({
  plugin,
  fields,
  onParametersChange,
}: PluginParametersSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const id = useId();
  // Starts open, also when the modal gives the section a new key because the number of fields has
  // changed.
  const [isExpanded, setIsExpanded] = useState(true);
  const sectionRef = useRef<HTMLElement>(null);
  const isDescribed = fields.length > 0;
  // Depends on whether there are any fields, not on the list itself, so typing does not scroll the
  // dialog again. When a new key mounts the section with its fields already there, the effect runs
  // at that first mount.
  useEffect(() => {
    if (!isDescribed) return;
    // They have come after the rest, which may fill the dialog.
    const behavior = isMotionReduced() ? "auto" : "smooth";
    sectionRef.current?.scrollIntoView({ block: "start", behavior });
  }, [isDescribed]);
  // The fields follow the order of this record. Setting a name that is already in it leaves its
  // place unchanged, so an edit moves nothing.
  const { source, ref, repo_path, parameters } = plugin;
  // Folding only hides the fields and does not unmount them, so text typed into inputs that merely
  // start from a value is still there on opening. A parameter that the plugin does not describe
  // gets no field description and is shown by the type of its value.
  return (
    <section ref={sectionRef} className="border-border rounded-lg border text-sm">
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={id}
        onClick={() => setIsExpanded(!isExpanded)}
        className="flex w-full cursor-pointer items-center justify-between gap-2 rounded-lg p-3 text-start font-medium -outline-offset-2"
      >
        <span className="min-w-0 wrap-anywhere">
          <RevealedText>{getPluginDisplayName(plugin)}</RevealedText>
        </span>
        <ChevronDown
          aria-hidden
          size={16}
          className={cn("shrink-0 transition-transform", isExpanded && "rotate-180")}
        />
      </button>
      <div id={id} hidden={!isExpanded} className="px-3 pt-1 pb-3">
        <div className="text-muted mb-3 text-xs wrap-anywhere whitespace-pre-wrap">
          <p>
            <RevealedText>{getPluginSourceLabel(source)}</RevealedText>
          </p>
          {ref && (
            <p>
              {t(I18nKey.LAUNCH$PLUGIN_REF)} <RevealedText>{ref}</RevealedText>
            </p>
          )}
          {repo_path && (
            <p>
              {t(I18nKey.LAUNCH$PLUGIN_PATH)} <RevealedText>{repo_path}</RevealedText>
            </p>
          )}
        </div>
        <div className="flex flex-col gap-4">
          {Object.entries(parameters ?? {}).map(([name, value]) => (
            <PluginParameterField
              key={name}
              name={name}
              field={fields.find(({ key }) => key === name)}
              value={value}
              onChange={(changed) => onParametersChange({ ...parameters, [name]: changed })}
            />
          ))}
        </div>
      </div>
    </section>
  );
}
