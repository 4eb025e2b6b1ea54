/*
 * Renders a controlled form that collects a name and a sandbox size and hands them to the parent,
 * which does the creating and reports back through isCreating and error. The name starts out
 * generated, and the size starts as the first item of the sorted list once sizes have loaded.
 * Whatever the user types or picks lives in local state, while the trimmed name, the effective
 * size and the permission to submit are derived from it on each render. The default item stands
 * for "no size" and is turned into a missing property just before onSubmit is called.
 */
import { type FormEvent, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { buildNewSessionName, isValidAgentName } from "#/api/drav/sessions.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { useDravSandboxSizes } from "#/hooks/drav/use-drav-sandbox-sizes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { buildSizeItems, DEFAULT_SIZE_KEY } from "./sandbox-size-items.ts";
import { Spinner } from "./spinner.tsx";

/**
 * Prefix of the test ids and field names in this form, and of the hint's id.
 */
const TEST_ID = "digitalocean-new-agent";
const NAME_HINT_ID = `${TEST_ID}-name-hint`;
const DEFAULT_NAME_STEM = "velquin";

type DigitalOceanNewAgentFormProps = {
  /**
   * While true, both fields and both buttons are disabled, Cancel included.
   */
  isCreating: boolean;
  /** Why the last attempt has failed. */
  error: string | null;
  /** Without a size, the provider picks one. */
  onSubmit: (agent: { name: string; size?: string }) => void;
  onCancel: () => void;
};

/** Asks for what a new agent needs: a name, and how large its sandboxes are. */
export function DigitalOceanNewAgentForm({
  isCreating,
  error,
  onSubmit,
  onCancel,
}: DigitalOceanNewAgentFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: sizes } = useDravSandboxSizes();
  // Built in an initializer function, so the name is generated once on mount and not again at each
  // keystroke.
  const [typedName, setTypedName] = useState(() => buildNewSessionName(DEFAULT_NAME_STEM));
  // Null until the user picks something. It is kept apart from the preselected size, so that a
  // list that arrives later can still supply the default, but never replaces a choice already
  // made.
  const [pickedSize, setPickedSize] = useState<string | null>(null);

  // The list always ends with the default item, so a length above 1 means that there are real
  // sizes. With small, medium and default, the length is 3 and small is preselected; while loading
  // or after a failure, the length is 1 and sizeKey stays null until the user picks the default.
  const sizeItems = useMemo(() => buildSizeItems(sizes ?? [], t), [sizes, t]);
  // Without sizes, only the user can say that the provider's own will do.
  const sizeKey = pickedSize ?? (sizeItems.length > 1 ? sizeItems[0]?.key : undefined) ?? null;
  const name = typedName.trim();
  // An empty field isn't marked as an error, so clearing the name to type a new one doesn't turn
  // the hint red.
  const isNameWrong = name !== "" && !isValidAgentName(name);
  // The checks use the trimmed name, which is also the one that is sent: " right " is judged and
  // submitted as "right".
  const canSubmit = isValidAgentName(name) && sizeKey !== null && !isCreating;

  function submit(event: FormEvent) {
    // Keeps the browser from sending the form itself and reloading the page.
    event.preventDefault();
    // Checked here as well as on the button, so the handler holds the rule by itself. Spreading
    // false adds nothing: the default key gives { name }, while "small" gives { name, size:
    // "small" }.
    if (canSubmit) onSubmit({ name, ...(sizeKey !== DEFAULT_SIZE_KEY && { size: sizeKey }) });
  }

  return (
    <form
      data-testid={`${TEST_ID}-form`}
      onSubmit={submit}
      className="border-border flex flex-col gap-4 rounded-lg border p-4"
    >
      <div className="flex flex-col gap-1.5">
        <SettingsInput
          testId={`${TEST_ID}-name`}
          name={`${TEST_ID}-name`}
          type="text"
          autoComplete="off"
          label={t(I18nKey.DO_AGENTS$NEW_AGENT_NAME_LABEL)}
          value={typedName}
          onChange={setTypedName}
          isDisabled={isCreating}
          ariaInvalid={isNameWrong}
          ariaDescribedBy={NAME_HINT_ID}
          inputClassName={cn(isNameWrong && "border-danger")}
        />
        <p id={NAME_HINT_ID} className={cn("text-xs", isNameWrong ? "text-danger" : "text-muted")}>
          {t(I18nKey.DO_AGENTS$NEW_AGENT_NAME_HINT)}
        </p>
      </div>
      <div className="flex flex-col gap-1.5">
        <SettingsDropdownInput
          testId={`${TEST_ID}-size`}
          name={`${TEST_ID}-size`}
          label={t(I18nKey.DO_AGENTS$SANDBOX_SIZE)}
          items={sizeItems}
          selectedKey={sizeKey}
          onSelectionChange={setPickedSize}
          isClearable={false}
          isDisabled={isCreating}
        />
        <p className="text-muted text-xs">{t(I18nKey.DO_AGENTS$SANDBOX_SIZE_HINT)}</p>
      </div>
      {error && <ErrorAlert testId={`${TEST_ID}-error`}>{error}</ErrorAlert>}
      <div className="flex flex-wrap justify-end gap-2">
        <BrandButton
          testId={`${TEST_ID}-cancel`}
          type="button"
          variant="secondary"
          isDisabled={isCreating}
          onClick={onCancel}
        >
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          testId={`${TEST_ID}-submit`}
          type="submit"
          variant="primary"
          isDisabled={!canSubmit}
          aria-busy={isCreating}
          startContent={isCreating && <Spinner />}
        >
          {t(isCreating ? I18nKey.DO_AGENTS$CREATING_AGENT : I18nKey.DO_AGENTS$NEW_AGENT_CREATE)}
        </BrandButton>
      </div>
    </form>
  );
}
