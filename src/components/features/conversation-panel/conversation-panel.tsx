/*
 * Puts together the conversation panel of the active backend. The loaded pages pass through the
 * remembered pins and the steady rows into useArrangedConversations, whose result feeds the
 * header, the layout menu and the private list. Where shared conversations exist, a switch chooses
 * between the two lists. The private list stays mounted and is merely hidden while the shared one
 * shows, so its state survives the switch; the shared list is mounted only while it is chosen.
 */
import { type UIEvent, useState } from "react";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useMigrateConversationFlags } from "#/hooks/conversations/use-migrate-conversation-flags.ts";
import { usePaginatedConversations } from "#/hooks/conversations/use-paginated-conversations.ts";
import { useRememberedPins } from "#/hooks/conversations/use-remembered-pins.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useWorkspaceOptions } from "#/hooks/workspaces/use-workspace-options.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { SharedConversationLayoutsMenu } from "./folders/shared-conversation-layouts-menu.tsx";
import { DeleteAllDialog } from "./list/delete-all-dialog.tsx";
import { PanelHeader } from "./list/panel-header.tsx";
import { PrivateList } from "./list/private-list.tsx";
import { type ListScope, ScopeSwitch } from "./list/scope-switch.tsx";
import { useArrangedConversations } from "./list/use-arranged-conversations.ts";
import { useFolderStates } from "./list/use-folder-states.ts";
import { useHasSharedConversations } from "./list/use-shared-scope.ts";
import { useIsWorkedOn, useSteadyRows } from "./list/use-steady-rows.ts";
import { NewThreadFolderPicker } from "./new-folder/new-thread-folder-picker.tsx";
import { ActiveConversationFilters } from "./view/active-conversation-filters.tsx";
import { ConversationLayoutsMenu } from "./view/conversation-layouts-menu.tsx";

/**
 * The import stands inside a function, so the module is requested when that function is called and
 * not together with the panel.
 */
const SharedConversationList = createLaterComponent(
  async () => (await import("./folders/shared-conversation-list.tsx")).SharedConversationList,
);

/** The conversations of the active backend. */
export function ConversationPanel() {
  // What is open on one backend means nothing on another.
  return <PanelOfBackend key={getBackendScopeKey(useActiveBackend())} />;
}

function PanelOfBackend() {
  const { backend } = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const query = usePaginatedConversations();
  // Both settings have to agree: in a chronological list, groupBy may still say "location" without
  // having an effect here.
  const isByFolder = useConversationPanelPreferences(
    ({ organizeMode, groupBy }) => organizeMode === "grouped" && groupBy === "location",
  );
  // The workspaces are needed for folders by location, so the query is enabled only for those.
  const { workspaces } = useWorkspaceOptions({ enabled: isByFolder });
  const { isWorkedOn, focusHandlers } = useIsWorkedOn();
  // Undefined until the first page has arrived. The pins come before the steady rows, so the rows
  // are steadied with the pins already in them.
  const pages = useRememberedPins(query.data?.pages);
  // `now` is the time at which the data last arrived, not the clock. It stays the same from one
  // draw to the next until new data comes.
  const arranged = useArrangedConversations({
    pages: useSteadyRows(pages, isWorkedOn),
    now: query.dataUpdatedAt,
    activeConversationId: conversationId,
    backendKind: backend.kind,
    workspaces,
  });
  const { all, folders, isGrouped } = arranged;
  // The first argument is undefined until data is there, which tells "not loaded" from "loaded,
  // but none". The second is true only when the last loaded page has no next one; without any
  // page, undefined === null gives false, so nothing counts as complete too early.
  useMigrateConversationFlags(query.data && all, query.data?.pages.at(-1)?.next_page_id === null);

  const folderStates = useFolderStates(folders, isGrouped);
  // Shared by both lists, which scroll in elements of their own beneath the same header.
  const [isScrolled, setIsScrolled] = useState(false);
  const handleScroll = ({ currentTarget }: UIEvent<HTMLElement>) =>
    setIsScrolled(currentTarget.scrollTop > 0);
  const [isDeletingAll, setIsDeletingAll] = useState(false);
  const hasSharedScope = useHasSharedConversations();
  const [chosenScope, setChosenScope] = useState<ListScope>("private");
  // Derived on each draw: if the shared scope disappears while it is chosen, the panel falls back
  // to the private list, and the choice counts again should the scope return.
  const isShared = hasSharedScope && chosenScope === "shared";

  return (
    <section data-testid="conversation-panel" className="flex h-full flex-col px-2.25">
      <PanelHeader
        folders={
          folders.length > 0 && !isShared
            ? { areAllCollapsed: folderStates.areAllCollapsed, onToggleAll: folderStates.toggleAll }
            : undefined
        }
        hasSeparator={isScrolled}
      >
        <NewThreadFolderPicker backendKind={backend.kind} />
        {isShared ? (
          <SharedConversationLayoutsMenu />
        ) : (
          <ConversationLayoutsMenu
            backendKind={backend.kind}
            tagFacets={arranged.tagFacets}
            automationNameFacets={arranged.automationNameFacets}
            totalConversationsCount={all.length}
            onRequestDeleteAll={() => setIsDeletingAll(true)}
          />
        )}
      </PanelHeader>
      {hasSharedScope && (
        <ScopeSwitch
          scope={isShared ? "shared" : "private"}
          onChange={(scope) => {
            setChosenScope(scope);
            // Otherwise the separator would keep the state of the list just left until the next
            // scroll event.
            setIsScrolled(false);
          }}
        />
      )}
      <ActiveConversationFilters />
      {isShared && (
        <div onScroll={handleScroll} className="relative min-h-0 flex-1 overflow-y-auto">
          <SharedConversationList />
        </div>
      )}
      <div
        {...focusHandlers}
        hidden={isShared}
        onScroll={handleScroll}
        className="relative flex min-h-0 flex-1 flex-col overflow-y-auto"
      >
        <PrivateList query={query} arranged={arranged} folderStates={folderStates} />
      </div>
      {isDeletingAll && <DeleteAllDialog onClose={() => setIsDeletingAll(false)} />}
    </section>
  );
}
