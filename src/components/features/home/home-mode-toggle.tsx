import { Code, Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { useAutomationCapabilities } from "#/hooks/automations/use-automation-capabilities.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Whether the agent is to do the work, or to help with an automation that does it. */
export function HomeModeToggle({
  isAutomating,
  onChange,
}: {
  isAutomating: boolean;
  onChange: (isAutomating: boolean) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Its agent is told of them when the conversation starts.
  useAutomationCapabilities({ enabled: isAutomating });
  return (
    <SegmentedToggle
      testId="home-mode"
      ariaLabel={t(I18nKey.HOME$MODE_TOGGLE_LABEL)}
      value={isAutomating ? "automate" : "code"}
      options={[
        {
          value: "code",
          label: t(I18nKey.COMMON$CODE),
          icon: <Code className="size-3.5" aria-hidden />,
        },
        {
          value: "automate",
          label: t(I18nKey.AUTOMATE$SECTION_TITLE),
          icon: <Zap className="size-3.5" aria-hidden />,
        },
      ]}
      onChange={(mode) => onChange(mode === "automate")}
    />
  );
}
