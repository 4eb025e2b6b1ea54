/*
 * Draws a switch with which the user keeps a credential as a named secret, too. A visually hidden
 * checkbox carries the state, and the drawn switch only mirrors it. As the checkbox has a `name`,
 * no callback is needed: `readChosenSecrets` finds the state in the form.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { ToggleSwitchVisual } from "#/ui/toggle-switch.tsx";
import { cn } from "#/utils/cn.ts";

/** Under the field of a credential. A form submits its state. */
export function SaveAsSecretToggle({
  name,
  secretName,
  defaultChecked,
}: {
  /**
   * Made by `getToggleName`, such as `secret:api_key` for the field `api_key`. A checkbox that is
   * off is absent from the form data, which is how the reader tells the two states apart.
   */
  name: string;
  secretName: string;
  /**
   * Counts at mount only; a later change of it doesn't move the switch.
   */
  defaultChecked: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOn, setIsOn] = useState(defaultChecked);
  const explanation = t(I18nKey.MCP$SAVE_AS_SECRET_TOOLTIP);
  return (
    <div
      className={cn(
        "border-border-subtle flex items-center gap-2 rounded-lg border pe-2 text-xs",
        isOn && "bg-surface-raised",
      )}
    >
      <label
        data-testid={`mcp-install-save-secret-${secretName}`}
        className="has-focus-visible:outline-focus flex min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-lg p-2 has-focus-visible:outline-2"
      >
        <input
          type="checkbox"
          role="switch"
          name={name}
          id={`mcp-save-secret-checkbox-${secretName}`}
          checked={isOn}
          onChange={(event) => setIsOn(event.target.checked)}
          className="sr-only"
        />
        <ToggleSwitchVisual enabled={isOn} size="sm" />
        <span className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
          {t(I18nKey.MCP$ALSO_SAVE_AS_SECRET)}
          <code className="bg-base text-muted min-w-0 rounded px-1 py-0.5 wrap-anywhere">
            {secretName}
          </code>
        </span>
      </label>
      <StyledTooltip placement="top" content={explanation} tooltipClassName="max-w-64">
        <button
          type="button"
          aria-label={explanation}
          className="border-border text-muted hover:text-contrast flex size-5 shrink-0 cursor-help items-center justify-center rounded-full border"
        >
          ?
        </button>
      </StyledTooltip>
    </div>
  );
}
