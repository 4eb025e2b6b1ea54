import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SettingsSectionCard } from "#/components/blocks/automations/settings-section-card.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { MermaidDiagram } from "#/components/blocks/markdown/mermaid-diagram.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationTemplateSummary } from "#/manifests/automation-templates.ts";
import type { Automation } from "#/types/automation.ts";
import { buildAutomationFlowDiagram } from "./build-automation-flow-diagram.ts";

/** What the automation is for: in its owner's words, in its publisher's, or drawn from its parts. */
export function AutomationDescriptionCard({ automation }: { automation: Automation }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const template = automation.description ? null : getAutomationTemplateSummary(automation);
  const description = automation.description || template?.description;
  const diagram = automation.description
    ? null
    : (template?.diagram ?? buildAutomationFlowDiagram(automation, t));
  return (
    <SettingsSectionCard
      icon={FileText}
      title={t(
        automation.description || template
          ? I18nKey.AUTOMATIONS$DETAIL$DESCRIPTION
          : I18nKey.AUTOMATIONS$DETAIL$HOW_IT_RUNS,
      )}
      testId="automation-description"
    >
      {description && (
        <div dir="auto" className="text-sm wrap-anywhere">
          <MarkdownRenderer content={description} includeStandard />
        </div>
      )}
      {diagram && (
        <MermaidDiagram
          source={diagram}
          fallback={null}
          className="my-0 border-0 bg-transparent p-0"
        />
      )}
    </SettingsSectionCard>
  );
}
