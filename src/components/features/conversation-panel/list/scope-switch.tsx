/*
 * Offers the choice between private and shared conversations as a two-part toggle with translated
 * labels. It keeps no state: the caller owns the scope and has to pass the new one back in after
 * onChange.
 */
import { Link, Lock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/**
 * These values are also the option values of the toggle, so a further scope needs an option of its
 * own below.
 */
export type ListScope = "private" | "shared";

type ScopeSwitchProps = { scope: ListScope; onChange: (scope: ListScope) => void };

export function ScopeSwitch({ scope, onChange }: ScopeSwitchProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SegmentedToggle
      value={scope}
      options={[
        {
          value: "private",
          label: t(I18nKey.CONVERSATION_PANEL$PRIVATE),
          icon: <Lock aria-hidden className="size-3" />,
        },
        {
          value: "shared",
          label: t(I18nKey.CONVERSATION_PANEL$SHARED),
          icon: <Link aria-hidden className="size-3" />,
        },
      ]}
      onChange={onChange}
      ariaLabel={t(I18nKey.SIDEBAR$CONVERSATIONS)}
      equalWidth
    />
  );
}
