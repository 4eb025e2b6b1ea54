/*
 * Lays out a loaded automation: a header with its actions, then tags, notices, trigger, action,
 * settings and runs in one scrolling column, with at most one dialog on top. Permissions,
 * capabilities and the draft state decide which actions exist, and an action that is not allowed
 * is passed on as undefined instead of a callback. The callbacks only set the dialog state; the
 * dialogs do the changing and report back through closeDialog or a navigation.
 */
import { ArrowDown } from "lucide-react";
import { useState } from "react";
import { ChangeFactoryModal } from "#/components/blocks/automations/change-factory-modal.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { DeleteConfirmationModal } from "#/components/shared/modals/delete-confirmation-modal.tsx";
import { useDeleteAutomation } from "#/hooks/automations/automation-changes.ts";
import { useAutomationCapabilities } from "#/hooks/automations/use-automation-capabilities.ts";
import {
  useAutomationEditPermissions,
  useAutomationPermissions,
} from "#/hooks/automations/use-automation-permissions.ts";
import { useCanRunAsServiceAccount } from "#/hooks/automations/use-service-accounts.ts";
import { useAutomationListPath, useFactoriesSupport } from "#/hooks/factories/use-factories.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { Automation } from "#/types/automation.ts";
import { supportsAutomationFeature } from "#/utils/automations/automation-capabilities.ts";
import { isDraftAutomation } from "#/utils/automations/automation-state.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { AutomationDetailHeader } from "./automation-detail-header.tsx";
import { ChangeRunAsModal } from "./change-run-as-modal.tsx";
import { AutomationRunsPanel } from "./runs/automation-runs-panel.tsx";
import { AutomationActionSection } from "./sections/automation-action-section.tsx";
import { AutomationDescriptionCard } from "./sections/automation-description-card.tsx";
import { AutomationDisabledReasonBanner } from "./sections/automation-disabled-reason-banner.tsx";
import { AutomationSettingsSection } from "./sections/automation-settings-section.tsx";
import { AutomationTriggerSection } from "./sections/automation-trigger-section.tsx";
import { AutomationTagsEditor } from "./tags/automation-tags-editor.tsx";

/**
 * The import sits inside the loader function, so evaluating this module does not load the store
 * dialog's code. The loader picks the named export, since the component itself is what it has to
 * deliver.
 */
const AutomationKvStoreModal = createLaterComponent(
  async () =>
    (await import("./key-value-store/automation-kv-store-modal.tsx")).AutomationKvStoreModal,
);

const KV_STORE_FEATURE = "kvStore";

/**
 * One value instead of four flags, so two dialogs cannot be open together; null in the state means
 * none.
 */
type OpenDialog = "delete" | "factory" | "run-as" | "store";

export function AutomationDetail({ automation }: { automation: Automation }) {
  // The search string is read for its "run" parameter further down: "?run=r1" highlights run r1,
  // and without the parameter get() returns null, which the runs panel takes as no highlight.
  const { currentSearch, navigate } = useNavigation();
  // The factory, run-as and store dialogs are mounted only while their value is set, so their
  // inner state starts afresh at each opening. The delete dialog stays mounted and is told through
  // isOpen.
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const { canManage: canManageAll } = useAutomationPermissions();
  // These rights are worked out for this automation, while canManageAll above is asked without
  // one. Moving to another factory needs the general right, editing the store needs canManage, and
  // editing tags needs canEdit and no draft.
  const { canManage, canEdit } = useAutomationEditPermissions(automation);
  const hasFactories = useFactoriesSupport().isSupported;
  const canRunAsServiceAccount = useCanRunAsServiceAccount();
  const { data: capabilities } = useAutomationCapabilities();
  const hasStore = supportsAutomationFeature(capabilities, KV_STORE_FEATURE);
  const { mutate: remove, isPending: isDeleting } = useDeleteAutomation();
  const { id, name } = automation;
  const isDraft = isDraftAutomation(automation);
  const backTo = useAutomationListPath();
  const closeDialog = () => setDialog(null);
  // Shared by the header and the settings section, so both offer the change under the same
  // conditions. For example, a user with the general right and factory support still gets
  // undefined for a draft.
  const onChangeFactory =
    hasFactories && canManageAll && !isDraft ? () => setDialog("factory") : undefined;
  // The header lies outside the scrolling part and so stays in view; min-h-0 lets that part shrink
  // below its content's height, without which it would not scroll. After a factory change the
  // address is replaced, so Back does not lead to the old factory's path. After a deletion the
  // user is taken to the list, because this page's automation is gone; if deleting fails, the
  // dialog stays open.
  return (
    <div data-testid="automation-detail" className="flex h-full flex-col">
      <AutomationDetailHeader
        automation={automation}
        backTo={backTo}
        onChangeFactory={onChangeFactory}
        onChangeRunAs={canRunAsServiceAccount && !isDraft ? () => setDialog("run-as") : undefined}
        onViewStore={hasStore ? () => setDialog("store") : undefined}
        onDelete={() => setDialog("delete")}
      />
      <div className="min-h-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto">
        <div className="mx-auto flex w-full max-w-280 flex-col gap-6 px-4 py-6 md:px-6">
          <AutomationTagsEditor automation={automation} canEdit={canEdit && !isDraft} />
          <AutomationDisabledReasonBanner automation={automation} />
          <AutomationDescriptionCard automation={automation} />
          <div className="flex flex-col gap-2">
            <AutomationTriggerSection automation={automation} />
            <ArrowDown className="text-muted size-4 self-center" aria-hidden />
            <AutomationActionSection automation={automation} />
          </div>
          <AutomationSettingsSection automation={automation} onChangeFactory={onChangeFactory} />
          <AutomationRunsPanel
            automation={automation}
            highlightedRunId={new URLSearchParams(currentSearch).get("run")}
          />
        </div>
      </div>
      {dialog === "factory" && (
        <ChangeFactoryModal
          automation={automation}
          onClose={closeDialog}
          onChanged={(factoryId) =>
            void navigate(withFactoryParam(automationDetailPath(id), factoryId), { replace: true })
          }
        />
      )}
      {dialog === "run-as" && <ChangeRunAsModal automation={automation} onClose={closeDialog} />}
      {dialog === "store" && (
        <AutomationKvStoreModal automationId={id} canEdit={canManage} onClose={closeDialog} />
      )}
      <DeleteConfirmationModal
        automationName={name}
        isOpen={dialog === "delete"}
        isConfirming={isDeleting}
        onCancel={closeDialog}
        onConfirm={() => remove(id, { onSuccess: () => void navigate(backTo) })}
      />
    </div>
  );
}
