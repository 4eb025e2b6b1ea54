/*
 * Turns the serialized plugin list in the form into editable rows and writes it back as a whole
 * after each change. No rows are kept as state: they are parsed anew on each render, and typing,
 * adding and removing all go through change, which also copies the first row into two form values
 * of its own. In read-only mode the same rows become a plain list without buttons.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import {
  DEFAULT_PLUGIN_REF,
  parsePluginList,
  type PluginListEntry,
  serializePluginList,
} from "#/utils/automation-setup/plugin-list.ts";
import { cn } from "#/utils/cn.ts";
import { AgentMark, getStreamingClassName } from "../form/setup-field.tsx";
import type { SetupForm } from "../form/use-setup-form.ts";

/**
 * Here part is the key in a list entry, and field is the form value that mirrors it for the first
 * row. The const assertion keeps both as literal types, so that they can index row and
 * form.values.
 */
const COLUMNS = [
  {
    part: "source",
    field: "pluginSource",
    labelKey: I18nKey.AUTOMATION_SETUP$PLUGIN_SOURCE,
    placeholderKey: I18nKey.AUTOMATION_SETUP$PLUGIN_SOURCE_PLACEHOLDER,
  },
  {
    part: "ref",
    field: "pluginRef",
    labelKey: I18nKey.AUTOMATION_SETUP$PLUGIN_REF,
    placeholderKey: I18nKey.AUTOMATION_SETUP$PLUGIN_REF_PLACEHOLDER,
  },
] as const;

/** The plugins that its agent gets. Those of an existing automation stay as they are. */
export function PluginRows({ form, isReadOnly }: { form: SetupForm; isReadOnly: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const rows = parsePluginList(form.values.pluginList);
  const plugin = t(I18nKey.AUTOMATION_SETUP$TYPE_PLUGIN);

  // Keeps the list and the first entry's own fields in step within one edit. With [a, b] the
  // fields hold the parts of a; once a is removed they take those of b. With [] all three become
  // empty, and a kind of "plugin" falls back to "prompt", while another kind stays as it is,
  // because spreading false adds nothing.
  function change(next: PluginListEntry[]): void {
    form.edit({
      pluginList: next.length > 0 ? serializePluginList(next) : "",
      pluginSource: next[0]?.source ?? "",
      pluginRef: next[0]?.ref ?? "",
      ...(next.length === 0 && form.values.kind === "plugin" && { kind: "prompt" }),
    });
  }

  if (isReadOnly) {
    // Without rows this gives false, which React draws as nothing, so no empty list is left
    // behind. An empty source or ref is dropped before the join, so a lone part has no dot beside
    // it.
    return (
      rows.length > 0 && (
        <ul aria-label={plugin} className="text-muted flex flex-col gap-1 text-sm">
          {rows.map(({ source, ref }, index) => (
            <li key={index} className="wrap-anywhere">
              <bdi>{[source, ref].filter(Boolean).join(" · ")}</bdi>
            </li>
          ))}
        </ul>
      )
    );
  }
  // Rows are keyed by index, as a key made from their text would change with each keystroke and
  // cost the input its focus. Visible labels stand above the first row only; in the others
  // ariaLabel names the inputs.
  return (
    <div className="flex flex-col gap-3">
      {rows.map((row, index) => (
        <div key={index} className="flex items-end gap-2">
          {COLUMNS.map(({ part, field, labelKey, placeholderKey }) => (
            <SettingsInput
              key={part}
              ariaLabel={t(labelKey)}
              label={
                index === 0 && (
                  <>
                    {t(labelKey)}
                    <AgentMark form={form} field={field} />
                  </>
                )
              }
              placeholder={t(placeholderKey)}
              // The first row has fields of its own, into which an agent's words run.
              value={index === 0 ? form.values[field] : row[part]}
              onChange={(value) =>
                change(rows.map((other, at) => (at === index ? { ...row, [part]: value } : other)))
              }
              className={cn(
                part === "ref" && "max-w-32",
                index === 0 && getStreamingClassName(form, field),
              )}
            />
          ))}
          <button
            type="button"
            aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name: plugin })}
            onClick={() => change(rows.filter((_row, at) => at !== index))}
            className="text-muted hover:text-contrast flex size-9 shrink-0 cursor-pointer items-center justify-center"
          >
            <SvgXMark className="size-4" aria-hidden />
          </button>
        </div>
      ))}
      <BrandButton
        type="button"
        variant="tertiary"
        onClick={() => change([...rows, { source: "", ref: DEFAULT_PLUGIN_REF }])}
      >
        {t(I18nKey.SETTINGS$PLUGINS_ADD_BUTTON)}
      </BrandButton>
    </div>
  );
}
