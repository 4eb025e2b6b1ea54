/*
 * Lists the model routers of the active backend and switches to an editor in the same place.
 * Section holds the one state that decides between the two: RouterList sets it, with a fetched
 * router or a chosen template, and the editor clears it on saving or cancelling. Activating and
 * deleting happen from within the list. The same list serves a page of its own and the form of an
 * agent, where embedded replaces the rows by a choice. Everything is keyed by backend, so
 * switching to another discards an open editor.
 */
import type { MetaProfile } from "@velquin/agent-server-client";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { usesProfileScopedRouters } from "#/api/backend-registry/profile-capabilities.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { connect } from "#/api/connect.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useActivateMetaProfile } from "#/hooks/llm-profiles/use-activate-meta-profile.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { useMetaProfiles } from "#/hooks/llm-profiles/use-meta-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast, displaySuccessToast } from "#/utils/toasts.tsx";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { MetaProfileRow } from "./meta-profile-row.tsx";
import { type RouterChoice, RouterChoiceList } from "./router-choice-list.tsx";
import type { RouterTemplate } from "./router-template-dialog.tsx";
import { RunAtStartSwitch } from "./run-at-start-switch.tsx";

/**
 * The code of the editor and of the dialogs is fetched apart from the list. For the editor, edit()
 * starts that early through load().
 */
const MetaProfileEditor = createLaterComponent(
  async () => (await import("./meta-profile-editor.tsx")).MetaProfileEditor,
);

const DeleteMetaProfileDialog = createLaterComponent(
  async () => (await import("./delete-meta-profile-dialog.tsx")).DeleteMetaProfileDialog,
);

const RouterTemplateDialog = createLaterComponent(
  async () => (await import("./router-template-dialog.tsx")).RouterTemplateDialog,
);

type MetaProfilesSectionProps = RouterChoice & {
  /** Inside the form of an agent, which chooses one of the routers. */
  embedded?: boolean;
  /**
   * Called after a new router was saved, not after changes to an existing one.
   */
  onCreated?: (name: string) => void;
  onDeleted?: (name: string) => void;
  /** Told at the start, and whenever the editor opens or closes. */
  onEditingChange?: (isEditing: boolean) => void;
};

/** Lists the model routers of the active backend, and edits them in the same place. */
export function MetaProfilesSection(props: MetaProfilesSectionProps) {
  // A router that is being edited must not be saved to another backend.
  return <Section key={getBackendScopeKey(useActiveBackend())} {...props} />;
}

/**
 * The mode tells which kind of initial there is. Only a template has isReady, which is why the
 * mode is checked before it is read.
 */
type Editing = { mode: "create"; initial: RouterTemplate } | { mode: "edit"; initial: MetaProfile };

/**
 * Either the list or the editor is mounted, never both. Opening the editor therefore also throws
 * away the state of the list, and that is what closes the template dialog after a choice.
 */
function Section({ onCreated, onEditingChange, ...props }: MetaProfilesSectionProps) {
  const [editing, setEditing] = useState<Editing | null>(null);
  const isEditing = editing !== null;
  // An effect event sees the latest onEditingChange without being a dependency. A parent may pass
  // a new function on each render, and the effect still runs only when isEditing changes.
  const reportEditing = useEffectEvent((isOpen: boolean) => {
    onEditingChange?.(isOpen);
  });
  useEffect(() => reportEditing(isEditing), [isEditing]);

  if (!editing) return <RouterList {...props} onEdit={setEditing} />;
  return (
    <MetaProfileEditor
      fallback={<LoadingSpinner size="small" />}
      mode={editing.mode}
      initial={editing.initial}
      createsLlmProfiles={editing.mode === "create" && editing.initial.isReady}
      onSaved={(name) => {
        // The parent learns the name while the mode is still known, before the editor is closed.
        if (editing.mode === "create") onCreated?.(name);
        setEditing(null);
      }}
      onCancel={() => setEditing(null)}
    />
  );
}

type RouterListProps = Omit<MetaProfilesSectionProps, "onCreated" | "onEditingChange"> & {
  onEdit: (editing: Editing) => void;
};

/**
 * What remains in choice belongs to RouterChoiceList and is used only when embedded.
 */
function RouterList({ embedded = false, onDeleted, onEdit, ...choice }: RouterListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { data: routers, error, isLoading } = useMetaProfiles();
  const { data: llmProfiles } = useLlmProfiles();
  const { mutate: activate, isPending: isActivating } = useActivateMetaProfile();
  const [isChoosingTemplate, setIsChoosingTemplate] = useState(false);
  // Holds the router whose deletion is being confirmed, so it is set before anything is deleted.
  // It both opens the dialog and names its subject.
  const [deletedName, setDeletedName] = useState<string | null>(null);

  // A 404 for the list is taken to mean that the backend has no model routers. The message then
  // replaces the whole section, with the button for adding one.
  if (isSdkHttpStatusError(error, 404)) {
    return <p className="text-muted text-sm">{t(I18nKey.SETTINGS$META_PROFILE_UNSUPPORTED)}</p>;
  }
  const profiles = routers?.meta_profiles ?? [];
  const isProfileScoped = usesProfileScopedRouters();
  // Where routers belong to profiles, none is active for the whole backend. The value is then null
  // even if the server names one, no row gets the badge, and the rows have no entry for
  // activating.
  const activeRouter = isProfileScoped ? null : (routers?.active_meta_profile ?? null);

  const showError = (reason: unknown) => displayRequestErrorToast(reason, t(I18nKey.ERROR$GENERIC));

  // The list holds only summaries, so the full router is fetched before it can be edited. If the
  // request or the loading of the code fails, a toast is shown and the list stays.
  async function edit(name: string) {
    try {
      // Both run at the same time, and the editor opens when both are done, so it needn't show its
      // spinner first.
      const [initial] = await Promise.all([
        connect(active, MetaProfilesService).getMetaProfile(name),
        MetaProfileEditor.load(),
      ]);
      onEdit({ mode: "edit", initial });
    } catch (reason) {
      showError(reason);
    }
  }

  function makeActive(name: string) {
    activate(name, {
      onSuccess: () => displaySuccessToast(t(I18nKey.SETTINGS$META_PROFILE_ACTIVATED, { name })),
      onError: showError,
    });
  }

  // The general error appears only while there is no list at all; after a failed refresh the
  // routers loaded before remain. When embedded, the choice is shown even with no routers, without
  // the text for an empty list. The switch at the end counts differently by backend: with two
  // routers and none active, hasRouter is true where they belong to profiles and false elsewhere.
  return (
    <section data-testid="meta-profiles-section" className="flex flex-col gap-4">
      {llmProfiles?.profiles.length === 0 && (
        <p className="text-muted text-sm">{t(I18nKey.SETTINGS$META_PROFILE_NO_LLM_PROFILES)}</p>
      )}
      {embedded && routers && (
        <RouterChoiceList {...choice} profiles={profiles} onEdit={edit} onDelete={setDeletedName} />
      )}
      <header className="flex flex-wrap items-center justify-between gap-2">
        {!embedded && (
          <h2 className="text-contrast text-sm font-medium">
            {t(I18nKey.SETTINGS$META_PROFILES_AVAILABLE)}
          </h2>
        )}
        <BrandButton
          testId="add-meta-profile"
          type="button"
          variant="secondary"
          onClick={() => setIsChoosingTemplate(true)}
        >
          {t(I18nKey.SETTINGS$ADD_META_PROFILE)}
        </BrandButton>
      </header>
      {isLoading && <LoadingSpinner size="small" />}
      {error && !routers && <p className="text-danger text-sm">{t(I18nKey.ERROR$GENERIC)}</p>}
      {!embedded && routers && profiles.length === 0 && (
        <p className="text-muted text-sm">{t(I18nKey.SETTINGS$META_PROFILE_NO_PROFILES)}</p>
      )}
      {!embedded && profiles.length > 0 && (
        <ul className="border-border-subtle divide-border-subtle divide-y rounded-lg border">
          {profiles.map((profile) => (
            <MetaProfileRow
              key={profile.name}
              profile={profile}
              isActive={profile.name === activeRouter}
              isActivating={isActivating}
              onEdit={() => void edit(profile.name)}
              onDelete={() => setDeletedName(profile.name)}
              onActivate={isProfileScoped ? undefined : () => makeActive(profile.name)}
            />
          ))}
        </ul>
      )}
      <RunAtStartSwitch hasRouter={isProfileScoped ? profiles.length > 0 : activeRouter !== null} />
      {isChoosingTemplate && (
        <RouterTemplateDialog
          onChoose={(initial) => onEdit({ mode: "create", initial })}
          onClose={() => setIsChoosingTemplate(false)}
        />
      )}
      {deletedName && (
        <DeleteMetaProfileDialog
          name={deletedName}
          onDeleted={onDeleted}
          onClose={() => setDeletedName(null)}
        />
      )}
    </section>
  );
}
