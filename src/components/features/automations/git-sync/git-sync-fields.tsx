import { type ComponentProps, type ReactNode, useId } from "react";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import type { SecretEdit } from "./git-sync-edits.ts";

const Help = ({ id, children }: { id: string; children: ReactNode }) => (
  <p id={id} className="text-muted text-xs">
    {children}
  </p>
);

type WithHelp = { help?: string };

export function FieldWithHelp({ help, ...props }: ComponentProps<typeof SettingsInput> & WithHelp) {
  const helpId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <SettingsInput {...props} ariaDescribedBy={help && helpId} />
      {help && <Help id={helpId}>{help}</Help>}
    </div>
  );
}

export function SwitchWithHelp({
  help,
  ...props
}: ComponentProps<typeof SettingsSwitch> & WithHelp) {
  const helpId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <SettingsSwitch {...props} ariaDescribedBy={helpId} />
      <Help id={helpId}>{help}</Help>
    </div>
  );
}

type SecretFieldProps = {
  name: string;
  label: string;
  placeholder: string;
  help: string;
  clearLabel: string;
  edit: SecretEdit;
  onEdit: (edit: SecretEdit) => void;
};

/** Sets a secret that is never shown, or takes it away. */
export function SecretField({ clearLabel, edit, onEdit, ...props }: SecretFieldProps) {
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <FieldWithHelp
        {...props}
        type="password"
        autoComplete="new-password"
        value={edit.text}
        onChange={(text) => onEdit({ ...edit, text })}
        isDisabled={edit.isCleared}
      />
      <SettingsSwitch
        isToggled={edit.isCleared}
        onToggle={(isCleared) => onEdit({ text: "", isCleared })}
      >
        {clearLabel}
      </SettingsSwitch>
    </div>
  );
}
