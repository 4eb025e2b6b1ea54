import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { isSubstituteSettings, type Settings } from "#/api/settings/settings.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import {
  type DropPosition,
  movePinnedAutomation,
  normalizePinnedAutomationIds,
} from "#/utils/automations/pinned-automations.ts";
import { parseStoredJson } from "#/utils/browser/browser-storage.ts";
import { createBrowserValue } from "#/utils/browser/browser-value.ts";

type Update = (ids: string[]) => string[];

/**
 * The automations that the user has pinned to the home page, in his order. A local backend keeps them
 * in its settings, so that every browser shows the same; for a cloud this browser does.
 */
export function useHomePinnedAutomations() {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const isInSettings = backend.kind === "local" && !isNoBackend(backend);
  const storageKey = `vq:home-pinned-automations:${backend.id}:${orgId ?? "-"}`;
  const kept = useMemo(() => createBrowserValue(storageKey), [storageKey]);
  const keptText = useSyncExternalStore(kept.subscribe, kept.read);

  const queryClient = useQueryClient();
  const settingsKey = [...SETTINGS_QUERY_KEYS.personal(), backend.id, orgId];
  const { data: settings, isSuccess } = useSettings();
  // What stands in for settings that can't be read, or that an old backend lacks, is not the user's own.
  const canSave = isInSettings && isSuccess && !isSubstituteSettings(settings);

  const { mutateAsync: save } = useMutation({
    mutationKey: [storageKey],
    // One after another: the last one to arrive is the one that stays.
    scope: { id: storageKey },
    async mutationFn(update: Update) {
      const service = connect(active, SettingsService);
      // Another window may have pinned something since this one has read them.
      const stored = await service.readSettings();
      const ids = normalizePinnedAutomationIds(stored.home_pinned_automations);
      const home_pinned_automations = normalizePinnedAutomationIds(update(ids));
      return service.saveSettings({ home_pinned_automations });
    },
    onSettled() {
      const isLast = queryClient.isMutating({ mutationKey: [storageKey] }) === 1;
      if (isLast) void queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
    },
  });

  async function changeSettings(update: Update): Promise<void> {
    const current = queryClient.getQueryData<Settings>(settingsKey);
    // Whoever moves pins here must not take them for moved.
    if (!current || isSubstituteSettings(current)) throw new Error("There are no settings yet.");
    const ids = normalizePinnedAutomationIds(current.home_pinned_automations);
    const next = normalizePinnedAutomationIds(update(ids));
    if (next.join("\n") === ids.join("\n")) return;
    await queryClient.cancelQueries({ queryKey: settingsKey });
    queryClient.setQueryData(settingsKey, { ...current, home_pinned_automations: next });
    await save(update);
  }

  function change(update: Update): void {
    // The page tells of a failure, and shows again what is stored.
    if (isInSettings) changeSettings(update).catch(() => {});
    else {
      const ids = normalizePinnedAutomationIds(parseStoredJson(kept.read()));
      kept.write(JSON.stringify(normalizePinnedAutomationIds(update(ids))));
    }
  }

  // Pinned before this backend could keep them itself.
  useEffect(() => {
    if (!canSave || keptText === null) return;
    changeSettings((ids) => [
      ...ids,
      ...normalizePinnedAutomationIds(parseStoredJson(keptText)),
    ]).then(
      () => kept.write(null),
      () => {},
    );
    // Not with each change of the settings: a save that fails would be tried again without end.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [canSave, keptText, kept]);

  const stored = isInSettings ? settings?.home_pinned_automations : parseStoredJson(keptText);
  const pinnedIds = normalizePinnedAutomationIds(stored);
  return {
    pinnedIds,
    canPin: canSave || !isInSettings,
    togglePin(id: string) {
      // What the user sees decides, not what another window has stored.
      const isPinned = pinnedIds.includes(id);
      change((ids) => (isPinned ? ids.filter((other) => other !== id) : [...ids, id]));
    },
    reorder: (movedId: string, targetId: string, position: DropPosition) =>
      change((ids) => movePinnedAutomation(ids, movedId, targetId, position)),
    forget: (goneIds: readonly string[]) =>
      change((ids) => ids.filter((id) => !goneIds.includes(id))),
  };
}
