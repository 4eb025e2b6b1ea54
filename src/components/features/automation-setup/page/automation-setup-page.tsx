/*
 * Opens the form that the address asks for, by automation, draft or factory, and puts the composer
 * below it. The id of the opened form ties the parts together, as the title, the factory and the
 * composer depend on it. A question from the form can't be sent, for want of a conversation, so it
 * is kept in state and passed to the composer.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationPageHeader } from "#/components/blocks/automations/automation-page-header.tsx";
import { useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath, automationListPath } from "#/manifests/automation-routes.ts";
import { getAutomationFormSession } from "#/stores/automation-form-sessions.ts";
import { factoryPath, withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { SetupComposer } from "../later-parts.ts";
import { OpenedSetup } from "../panel/opened-setup.tsx";
import { useOpenedForm } from "../panel/use-opened-form.ts";
import { useFormName } from "../form/use-form-name.ts";

/** The form for an automation, before there is a conversation about it. */
export function AutomationSetupPage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentSearch } = useNavigation();
  // State and not a ref, so that the page renders again once the header has its element and the
  // form can receive it.
  const [toolbar, setToolbar] = useState<HTMLElement | null>(null);
  const [question, setQuestion] = useState<string | null>(null);
  const params = new URLSearchParams(currentSearch);
  // A parameter that is missing, empty or made of spaces becomes null, so "?automationId=" opens
  // no automation.
  const automationId = params.get("automationId")?.trim() || null;
  const draftId = params.get("draftId")?.trim() || null;
  const factoryContext = useFactoryContext();
  const opened = useOpenedForm(null, { automationId, draftId, factoryId: factoryContext });
  const name = useFormName(opened.formId);
  // The address of a draft needn't name its factory.
  const factoryId =
    factoryContext ?? getAutomationFormSession(opened.formId ?? "")?.factoryId ?? null;
  // The way back for a new automation or a draft. An existing one leads back to its own page, with
  // the factory kept in the address.
  const listPath = factoryId ? factoryPath(factoryId) : automationListPath();
  return (
    <div data-testid="automation-setup-page" className="low:h-auto flex h-full flex-col">
      <AutomationPageHeader
        title={name || t(I18nKey.AUTOMATION_SETUP$TITLE)}
        backTo={
          automationId ? withFactoryParam(automationDetailPath(automationId), factoryId) : listPath
        }
        actionsRef={setToolbar}
      />
      <div className="min-h-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto">
        <OpenedSetup opened={opened} toolbar={toolbar} onAskAgent={setQuestion} />
      </div>
      <div className="mx-auto w-full max-w-3xl px-4 pb-4">
        <SetupComposer
          fallback={<div className="h-21" />}
          formId={opened.formId}
          question={question}
        />
      </div>
    </div>
  );
}
