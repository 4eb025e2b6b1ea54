import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";

/** One of a few ways to go on, of which there is always one chosen. */
export function ModeDropdown<Mode extends string>({
  testId,
  label,
  modes,
  selected,
  onSelect,
  isDisabled,
}: {
  testId: string;
  label: string;
  /** With their labels. */
  modes: Record<Mode, string>;
  selected: Mode;
  onSelect: (mode: Mode) => void;
  isDisabled: boolean;
}) {
  const items = (Object.keys(modes) as Mode[]).map((key) => ({ key, label: modes[key] }));
  return (
    <SettingsDropdownInput
      testId={testId}
      label={label}
      items={items}
      selectedKey={selected}
      isClearable={false}
      isDisabled={isDisabled}
      onSelectionChange={(key) => {
        const item = items.find((candidate) => candidate.key === key);
        if (item) onSelect(item.key);
      }}
    />
  );
}
