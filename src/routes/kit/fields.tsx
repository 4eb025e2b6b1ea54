/*
 * Renders a kit page of form controls, each shown in one state with a caption. Text fields and
 * dropdowns take at most a starting value, and nothing on the page reads them back. The search
 * box, switches and segments are driven by a value and a callback, so small wrapper components
 * keep that value in state. Each wrapper instance owns its state, so flipping one switch leaves
 * the others as they are. Two constant lists feed the filled dropdowns, and a default key has to
 * name an entry of the list it is used with.
 */
import { KeyRound } from "lucide-react";
import { type ReactNode, useState } from "react";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { InputSkeleton, SwitchSkeleton } from "#/components/shared/inputs/input-skeletons.tsx";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { ToggleSwitch, ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";

export const title = "Fields";

/**
 * Three named entries come first, then twelve generated ones, fifteen in all, enough to make a
 * long list. The index starts at 0 but the label adds 1, so the first generated entry has the key
 * "version-0" and the label "Sonata 1.0", and the last has "version-11" and "Sonata 12.0". The
 * keys "small" and "large" are used as default selections below, so renaming them means changing
 * those too.
 */
const MODELS = [
  { key: "small", label: "Sonata Small" },
  { key: "large", label: "Sonata Large" },
  { key: "local", label: "Local model on this machine" },
  ...Array.from({ length: 12 }, (_, index) => ({
    key: `version-${index}`,
    label: `Sonata ${index + 1}.0`,
  })),
];

/**
 * The same kind of entries, split under headings. The tag belongs to the row in the list. The tag
 * beside the current selection is passed separately as selectionTag where this is used, so a new
 * default key there needs a matching selectionTag.
 */
const MODEL_SECTIONS = [
  {
    heading: "Recommended",
    items: [{ key: "small", label: "Sonata Small", tag: <span className="text-muted">fast</span> }],
  },
  { heading: "Others", items: [{ key: "large", label: "Sonata Large" }] },
];

/**
 * Gives a form control a steady width: the full row on narrow screens and 18rem from the sm
 * breakpoint up. Switches and segments use Specimen directly instead, because they are as wide as
 * their content.
 */
function Field({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Specimen label={label} className="w-full sm:w-72">
      {children}
    </Specimen>
  );
}

/**
 * Keeps the query so that typed text comes back to the input as its value; with a constant value
 * the text could not change. The full-width flex wrapper is needed because Specimen aligns its
 * children to the start and does not stretch them.
 */
function SearchExample() {
  const [query, setQuery] = useState("");
  return (
    <div className="flex w-full">
      <SearchInput value={query} onChange={setQuery} />
    </div>
  );
}

function SwitchExample({ initial, disabled }: { initial: boolean; disabled?: boolean }) {
  // React reads initial on the first render only. Passing a different initial later does not move
  // a switch that is already mounted. Starting from false, one toggle stores true and the next
  // stores false again.
  const [enabled, setEnabled] = useState(initial);
  return (
    <ToggleSwitch
      enabled={enabled}
      disabled={disabled}
      label="Run every morning"
      onToggle={() => setEnabled(!enabled)}
      className={disabled ? "opacity-50" : undefined}
    />
  );
}

/**
 * An omitted equalWidth is handed on as undefined, which leaves the choice of default to
 * SegmentedToggle.
 */
function SegmentsExample({ equalWidth }: { equalWidth?: boolean }) {
  // The start value has to equal the value of one of the options below. The state is inferred as a
  // plain string, so the compiler does not catch a misspelling here.
  const [view, setView] = useState("rich");
  return (
    <SegmentedToggle
      ariaLabel="View"
      value={view}
      onChange={setView}
      equalWidth={equalWidth}
      options={[
        { value: "rich", label: "Rich" },
        { value: "plain", label: "Plain" },
      ]}
    />
  );
}

/**
 * The error in the port example is fixed text: 80000 lies above the 65535 it names, but nothing
 * here checks the number, and editing the field does not remove the message. The loading dropdown
 * gets an empty list, since its entries are meant to be still on their way.
 */
export default function Fields() {
  return (
    <>
      <SpecimenGroup title="Text">
        <Field label="empty">
          <SettingsInput label="Name" placeholder="My backend" />
        </Field>
        <Field label="filled, required, with a hint">
          <SettingsInput
            label="Address"
            type="url"
            defaultValue="http://localhost:8000"
            showRequiredTag
            hint="of the agent server"
          />
        </Field>
        <Field label="optional, with an icon">
          <SettingsInput
            label="Key"
            type="password"
            defaultValue="a secret"
            showOptionalTag
            startContent={<KeyRound className="text-muted size-4" aria-hidden />}
          />
        </Field>
        <Field label="disabled">
          <SettingsInput label="Region" defaultValue="Frankfurt" isDisabled />
        </Field>
        <Field label="with an error">
          <SettingsInput
            label="Port"
            testId="kit-port"
            defaultValue="80000"
            error="Choose a port between 1 and 65535."
          />
        </Field>
        <Field label="several lines">
          <textarea
            aria-label="Instructions"
            rows={3}
            placeholder="What should the agent keep in mind?"
            className={formControlMultilineFieldClassName}
          />
        </Field>
        <Field label="search">
          <SearchExample />
        </Field>
      </SpecimenGroup>
      <SpecimenGroup title="Choice from a list">
        <Field label="empty">
          <SettingsDropdownInput
            testId="kit-model"
            label="Model"
            name="model"
            items={MODELS}
            placeholder="Choose a model"
          />
        </Field>
        <Field label="chosen, not clearable">
          <SettingsDropdownInput
            label="Default model"
            items={MODELS}
            defaultSelectedKey="large"
            isClearable={false}
            showOptionalTag
          />
        </Field>
        <Field label="free text allowed">
          <SettingsDropdownInput
            testId="kit-free-model"
            label="Any model"
            items={MODELS}
            defaultSelectedKey="small"
            allowsCustomValue
          />
        </Field>
        <Field label="under headings, with tags">
          <SettingsDropdownInput
            testId="kit-grouped-model"
            label="Recommended model"
            sections={MODEL_SECTIONS}
            defaultSelectedKey="small"
            selectionTag={<span className="text-muted text-xs">fast</span>}
          />
        </Field>
        <Field label="loading">
          <SettingsDropdownInput label="Remote model" items={[]} isLoading />
        </Field>
        <Field label="disabled">
          <SettingsDropdownInput
            label="Fixed model"
            items={MODELS}
            defaultSelectedKey="small"
            isDisabled
          />
        </Field>
      </SpecimenGroup>
      <SpecimenGroup title="Switches and segments">
        <Specimen label="off">
          <SwitchExample initial={false} />
        </Specimen>
        <Specimen label="on">
          <SwitchExample initial />
        </Specimen>
        <Specimen label="disabled">
          <SwitchExample initial disabled />
        </Specimen>
        <Specimen label="small, drawn only">
          <div className="flex gap-2">
            <ToggleSwitchVisual size="sm" enabled={false} />
            <ToggleSwitchVisual size="sm" enabled />
          </div>
        </Specimen>
        <Specimen label="segments">
          <SegmentsExample />
        </Specimen>
        <Specimen label="segments of equal width" className="w-60">
          <SegmentsExample equalWidth />
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Loading">
        <Field label="field">
          <div className="w-full">
            <InputSkeleton />
          </div>
        </Field>
        <Specimen label="switch">
          <SwitchSkeleton />
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
