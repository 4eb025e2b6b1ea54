import {
  type ProfileScopeItem,
  ProfileScopeList,
} from "#/components/shared/inputs/profile-scope-list.tsx";
import { type ScopeChoice, type ScopeMode, withName } from "../agent-settings-state.ts";
import { ModeDropdown } from "./mode-dropdown.tsx";
import { SectionHint } from "./section-notes.tsx";

type ScopeFieldProps = {
  testId: string;
  label: string;
  modes: Record<ScopeMode, string>;
  items: ProfileScopeItem[];
  /** Shown when there is nothing to choose from. */
  emptyText: string;
  choice: ScopeChoice;
  onChange: (choice: ScopeChoice) => void;
  /** The names with which a choice begins; by default those of the last one. */
  getFirstNames?: () => string[];
  isDisabled: boolean;
  onDelete?: (name: string) => void;
  deletableNames?: string[];
};

/** Lets an agent use everything of a kind, or only what is switched on here. */
export function ScopeField({
  testId,
  label,
  modes,
  items,
  emptyText,
  choice,
  onChange,
  getFirstNames = () => choice.names,
  isDisabled,
  onDelete,
  deletableNames,
}: ScopeFieldProps) {
  const isCustom = choice.mode === "custom";
  return (
    <>
      <ModeDropdown
        testId={`${testId}-mode`}
        label={label}
        modes={modes}
        selected={choice.mode}
        isDisabled={isDisabled}
        onSelect={(mode) =>
          onChange({ mode, names: mode === "custom" ? getFirstNames() : choice.names })
        }
      />
      {items.length === 0 ? (
        <SectionHint>{emptyText}</SectionHint>
      ) : (
        <ProfileScopeList
          testId={testId}
          items={items}
          selected={isCustom ? choice.names : items.map(({ name }) => name)}
          isDisabled={isDisabled || !isCustom}
          onToggle={(name, isOn) =>
            onChange({ ...choice, names: withName(choice.names, name, isOn) })
          }
          onDelete={onDelete}
          deletableNames={deletableNames}
          isDeleteDisabled={isDisabled}
        />
      )}
    </>
  );
}
