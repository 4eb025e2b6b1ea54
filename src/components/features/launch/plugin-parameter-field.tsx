import { useId, useState } from "react";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { RevealedBlock } from "#/components/shared/revealed-block.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";

/** What a field of one line shows whole, with nothing hidden. */
const PLAIN_TEXT = /^[ -~]{0,40}$/;

function toText(value: unknown): string {
  if (typeof value === "string") return value;
  return value == null ? "" : JSON.stringify(value);
}

type PluginParameterFieldProps = {
  name: string;
  value: unknown;
  /** Without a value, the parameter is unset. */
  onChange: (value?: string | number | boolean) => void;
};

export function PluginParameterField({ name, value, onChange }: PluginParameterFieldProps) {
  const id = useId();
  // An emptied field stays what it was.
  const [type] = useState(typeof value);
  const label = <RevealedText>{name}</RevealedText>;

  if (type === "boolean") {
    return (
      <label className="flex w-fit cursor-pointer items-center gap-2 text-sm wrap-anywhere">
        <input
          type="checkbox"
          checked={value === true}
          onChange={({ target }) => onChange(target.checked)}
        />
        {label}
      </label>
    );
  }
  if (type === "number") {
    return (
      <SettingsInput
        label={label}
        labelClassName="wrap-anywhere"
        type="number"
        step="any"
        defaultValue={toText(value)}
        onChange={(text) => onChange(text === "" ? undefined : Number.parseFloat(text) || 0)}
      />
    );
  }
  const text = toText(value);
  const isPlain = PLAIN_TEXT.test(text);
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsInput
        label={label}
        labelClassName="wrap-anywhere"
        type="text"
        defaultValue={text}
        {...(!isPlain && { ariaDescribedBy: id })}
        onChange={onChange}
      />
      {!isPlain && (
        <div id={id} className="text-xs">
          <RevealedBlock>{text}</RevealedBlock>
        </div>
      )}
    </div>
  );
}
