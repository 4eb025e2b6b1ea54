import { useTranslation } from "react-i18next";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import type { DropdownOption } from "#/components/shared/dropdown/dropdown-options-menu.tsx";
import { Dropdown } from "#/components/shared/dropdown/dropdown.tsx";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useAllCloudOrganizations } from "#/hooks/cloud/use-all-cloud-organizations.ts";
import { useCloudCurrentUserId } from "#/hooks/cloud/use-cloud-current-user-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type BackendDialogName, openBackendDialog } from "#/stores/backend-dialog-store.ts";
import { BackendMenuActions } from "./backend-menu-actions.tsx";
import {
  buildBackendOptions,
  parseBackendOptionValue,
  toBackendOptionValue,
} from "./backend-options.tsx";
import { useEnvironmentSwitch } from "./use-environment-switch.ts";

type BackendSelectorProps = {
  openUpward?: boolean;
  /** Shows only the menu, for a host that has a button of its own. */
  hideTrigger?: boolean;
  defaultOpen?: boolean;
  onMenuOpenChange?: (isOpen: boolean) => void;
  /** For a host that has to close its menu first. */
  onOpenDialog?: (dialog: BackendDialogName) => void;
};

/**
 * Shows where the page works, and leads to the other backends and organisations. Its menu is as wide
 * as the positioned element that it stands in.
 */
export function BackendSelector({
  openUpward = false,
  hideTrigger = false,
  defaultOpen = false,
  onMenuOpenChange,
  onOpenDialog = openBackendDialog,
}: BackendSelectorProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backends, active } = useActiveBackendContext();
  const health = useBackendsHealth(backends);
  const options = buildBackendOptions(
    backends,
    t(I18nKey.BACKEND$PERSONAL_WORKSPACE),
    useAllCloudOrganizations(),
    useCloudCurrentUserId(),
    health,
  );
  const switchEnvironment = useEnvironmentSwitch();

  const { backend, orgId } = active;
  const isNone = isNoBackend(backend);
  const activeValue = toBackendOptionValue(backend.id, orgId);
  const selected = options.find(({ value }) => value === activeValue);
  const placeholder = isNone ? t(I18nKey.BACKEND$NO_BACKEND_AVAILABLE) : backend.name;
  // A cloud that signs in by the browser's cookie leaves nothing to be done about it.
  const hasActions = getLockedCloudHost() === null || backend.authMode !== "cookie";

  async function choose(option: DropdownOption | null) {
    if (!option || option.value === activeValue) return;
    await switchEnvironment(parseBackendOptionValue(option.value), option.label);
  }

  return (
    <div className="flex w-full min-w-0 items-center gap-1">
      {!hideTrigger && !selected && (
        <BackendStatusDot isConnected={isNone ? "unavailable" : health[backend.id]?.isConnected} />
      )}
      <Dropdown
        // The active backend also changes elsewhere.
        key={`${activeValue} ${selected?.label}`}
        testId="backend-selector"
        options={options}
        defaultValue={selected}
        placeholder={placeholder}
        italicPlaceholder={false}
        onChange={(option) => void choose(option)}
        onOpenChange={onMenuOpenChange}
        openUpward={openUpward}
        hideTrigger={hideTrigger}
        defaultOpen={defaultOpen}
        openOnHover={!hideTrigger}
        matchTriggerWidth
        anchorMenuToParent
        tallMenu
        footer={hasActions && <BackendMenuActions onOpen={onOpenDialog} />}
      />
    </div>
  );
}
