/*
 * Chooses what explains an automation and leaves the drawing to a component that is loaded on its
 * own. The automation's description comes first, then the summary of its template, then a diagram
 * built from the automation itself.
 */
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SettingsSectionCard } from "#/components/blocks/automations/settings-section-card.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationTemplateSummary } from "#/manifests/automation-templates.ts";
import type { Automation } from "#/types/automation.ts";
import { buildAutomationFlowDiagram } from "./build-automation-flow-diagram.ts";

/**
 * The dynamic import keeps the Markdown and Mermaid renderers out of the code that this card loads
 * at once.
 */
const AutomationDescription = createLaterComponent(
  async () => (await import("./automation-description.tsx")).AutomationDescription,
  { isContent: true },
);

/** What the automation is for: in its owner's words, in its publisher's, or drawn from its parts. */
export function AutomationDescriptionCard({ automation }: { automation: Automation }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { description } = automation;
  // An empty description counts as missing, so the template is consulted then, too.
  const template = description ? null : getAutomationTemplateSummary(automation);
  // Without either text source the card is titled as an account of how the automation runs, since
  // a generated diagram is all it holds.
  const isDescribed = Boolean(description || template);
  // An own description suppresses any diagram. A template without a diagram still gets the
  // generated one below its text.
  return (
    <SettingsSectionCard
      icon={FileText}
      title={t(
        isDescribed
          ? I18nKey.AUTOMATIONS$DETAIL$DESCRIPTION
          : I18nKey.AUTOMATIONS$DETAIL$HOW_IT_RUNS,
      )}
      testId="automation-description"
    >
      <AutomationDescription
        description={description || template?.description}
        diagram={
          description
            ? null
            : (template?.diagram ?? buildAutomationFlowDiagram(automation, t, i18n.language))
        }
        fallback={<div aria-busy className="h-13" />}
      />
    </SettingsSectionCard>
  );
}
