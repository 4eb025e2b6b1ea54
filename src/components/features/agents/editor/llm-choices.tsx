/*
 * Draws the list in which the user picks the LLM profiles that an agent may use and the one it
 * starts with. It keeps no state: what is on, off or the default is read from `choice`, and the
 * switches and radio buttons call back into it. Editing and deleting are left to the caller, which
 * gets the whole profile summary, and their buttons exist only when the handlers do.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { Pencil, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { ModelCatalogWarning } from "#/components/blocks/llm/model-catalog-warning.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { useIsModelMissingFromCatalog } from "#/hooks/llm-profiles/use-is-model-missing-from-catalog.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { LlmChoice } from "./use-llm-choice.ts";

type LlmChoicesProps = {
  profiles: LlmProfileSummary[];
  /**
   * Its `available` is either "all" or a list of profile names, and its `defaultRef` is a single
   * name.
   */
  choice: LlmChoice;
  /** Absent for users who may only choose. */
  onEdit?: (profile: LlmProfileSummary) => void;
  /**
   * Only asks for the deletion: the row stays until `profiles` comes without it.
   */
  onDelete?: (profile: LlmProfileSummary) => void;
};

/**
 * A button with only an icon. The icons are hidden from assistive technology, so the label serves
 * as the accessible name, and as the tooltip too. The explicit type keeps a click from submitting
 * a surrounding form.
 */
function RowButton({
  label,
  onClick,
  children,
}: {
  label: string;
  onClick: () => void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={onClick}
      className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
    >
      {children}
    </button>
  );
}

export function LlmChoices({ profiles, choice, onEdit, onDelete }: LlmChoicesProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Called once for a function that takes the model, since a hook can't be called inside the loop
  // over the profiles.
  const isModelMissing = useIsModelMissingFromCatalog();
  const { available, defaultRef } = choice;
  const hasAll = available === "all";
  // "all" has to be tested first: on that string, `includes` would search for a substring, and a
  // profile named "a" would be found in it by accident.
  const isAvailable = (name: string) => hasAll || available.includes(name);
  // Counts listed profiles only, not names without a profile. With the profiles a, b and c,
  // `available` of ["a", "gone"] gives 1, and no radio buttons are shown because there is nothing
  // to choose between. ["a", "b"] gives 2: each row gets a radio button, and that of c is
  // disabled.
  const hasSeveral = profiles.filter(({ name }) => isAvailable(name)).length > 1;
  // While "all" is on, the switches of the rows are shown as on but can't be used; single profiles
  // can be turned off only after the upper switch is. The default can still be chosen in that
  // state.
  return (
    <fieldset className="flex min-w-0 flex-col gap-3">
      <legend className="mb-3 text-sm">{t(I18nKey.SETTINGS$AGENT_PROFILE_LLM_LABEL)}</legend>
      <SettingsSwitch
        testId="agent-llm-all"
        isToggled={hasAll}
        onToggle={(isOn) => choice.toggleAll(isOn)}
      >
        <span className="flex flex-col">
          {t(I18nKey.SETTINGS$AGENT_PROFILE_AVAILABLE_LLM_ALL)}
          <span className="text-muted text-xs">
            {t(I18nKey.SETTINGS$AGENT_PROFILE_AVAILABLE_LLM_ALL_DESCRIPTION)}
          </span>
        </span>
      </SettingsSwitch>
      <ul
        data-testid="agent-llm-list"
        className="border-border-subtle divide-border-subtle max-h-72 divide-y overflow-y-auto rounded-lg border"
      >
        {profiles.map((profile) => {
          // The name identifies the row, its test ids and its place in the choice, so it has to be
          // unique in the list. A missing model leaves the second line without text or tooltip.
          const { name, model } = profile;
          return (
            <li key={name} className="flex items-center gap-2 py-2 ps-3 pe-2">
              <div className="min-w-0 flex-1">
                <SettingsSwitch
                  testId={`agent-llm-${name}`}
                  isToggled={isAvailable(name)}
                  isDisabled={hasAll}
                  onToggle={(isOn) => choice.toggle(name, isOn)}
                >
                  <span className="flex min-w-0 flex-col">
                    <span className="truncate" title={name}>
                      {name}
                    </span>
                    <span className="text-muted truncate text-xs" title={model ?? undefined}>
                      {model}
                    </span>
                  </span>
                </SettingsSwitch>
              </div>
              {isModelMissing(model) && <ModelCatalogWarning />}
              {hasSeveral && (
                <label className="flex shrink-0 cursor-pointer items-center gap-2 p-1 text-xs">
                  <input
                    type="radio"
                    name="agent-default-llm"
                    data-testid={`agent-llm-default-${name}`}
                    aria-label={t(I18nKey.SETTINGS$PROFILE_SET_DEFAULT_NAMED, { name })}
                    checked={name === defaultRef}
                    disabled={!isAvailable(name)}
                    onChange={() => choice.choose(name)}
                    className="accent-contrast"
                  />
                  <span aria-hidden className="text-muted hidden sm:inline">
                    {t(I18nKey.SETTINGS$PROFILE_DEFAULT)}
                  </span>
                </label>
              )}
              {onEdit && (
                <RowButton
                  label={t(I18nKey.MCP$EDIT_SERVER_ARIA, { name })}
                  onClick={() => onEdit(profile)}
                >
                  <Pencil className="size-4" aria-hidden />
                </RowButton>
              )}
              {onDelete && (
                <RowButton
                  label={t(I18nKey.PROJECTS$FILE_DELETE, { name })}
                  onClick={() => onDelete(profile)}
                >
                  <Trash2 className="size-4" aria-hidden />
                </RowButton>
              )}
            </li>
          );
        })}
      </ul>
      <p className="text-muted text-xs">
        {t(I18nKey.SETTINGS$AGENT_PROFILE_AVAILABLE_LLM_DESCRIPTION)}
      </p>
    </fieldset>
  );
}
