// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { ConversationListRow, type ConversationRowActions } from "./conversation-list-row.tsx";

// Takes the lists of earlier tests out of the document, as getByRole fails when it finds more than
// one link.
afterEach(cleanup);

const nothing = () => undefined;
/**
 * Ids of the rows in the order they were drawn, written by getProjectAction below.
 */
const drawn: string[] = [];
/**
 * Made once, outside the component, because a row compares its props by identity. A new object for
 * each draw of the list would draw all rows anew and the first test would fail.
 */
const actions: ConversationRowActions = {
  onDelete: nothing,
  onArchive: nothing,
  onUnarchive: nothing,
  onStop: nothing,
  onNewConversationInSandbox: nothing,
  onEditTags: nothing,
  onChangeTitle: nothing,
  onTogglePin: nothing,
  onOpenMenu: nothing,
  // Each row asks when it is drawn.
  getProjectAction({ id }) {
    // Only rows that aren't archived ask, so List has to pass isArchived as false for this record
    // to work.
    drawn.push(id);
    return null;
  },
};
const telemetry = { setTelemetryCloudContext: nothing, setTelemetryIdentity: nothing };
const navigation = {
  conversationId: null,
  currentPath: "/",
  isNavigating: false,
  navigate: nothing,
};
const queryClient = new QueryClient();

/**
 * Holds just the fields these tests need, hence the cast. The changes are spread last and win over
 * the defaults.
 */
const createConversation = (id: string, changes: Partial<AppConversation> = {}) =>
  ({
    id,
    title: id,
    execution_status: "running",
    updated_at: "2026-01-02T03:04:05Z",
    workspace: { working_dir: "/" },
    tags: { team: "web" },
    ...changes,
  }) as AppConversation;

/**
 * Apart from the conversation and what is derived from it, all props of a row are constants, so a
 * new conversation object is what can make it differ.
 */
function List({ conversations }: { conversations: AppConversation[] }) {
  return (
    <QueryClientProvider client={queryClient}>
      <ActiveBackendProvider telemetry={telemetry}>
        <NavigationProvider value={navigation}>
          {conversations.map((conversation) => (
            <ConversationListRow
              key={conversation.id}
              conversation={conversation}
              displayTitle={conversation.title ?? ""}
              titlePending={false}
              href={`/conversations/${conversation.id}`}
              isActive={false}
              isPinned={false}
              isArchived={false}
              explicitlyArchived={false}
              contextMenuOpen={false}
              contextMenuId={conversation.id}
              isInMobileDrawer={false}
              inPinnedSection={false}
              allowEditTags
              showHoverMetadata
              showRepoBranchMetadata
              showLlmProfiles
              showTagsMetadata
              actions={actions}
            />
          ))}
        </NavigationProvider>
      </ActiveBackendProvider>
    </QueryClientProvider>
  );
}

test("only the row of the conversation that has changed is drawn anew", () => {
  const first = createConversation("first");
  const second = createConversation("second");
  const { rerender } = render(<List conversations={[first, second]} />);
  // Forgets the first drawing, which has logged both rows. The array is emptied rather than
  // replaced, since getProjectAction keeps writing to this same one.
  drawn.length = 0;
  // A copy with a new identity, while the first conversation is passed on as the same object.
  // Changing the second in place would go unnoticed by the row.
  const changed = { ...second, execution_status: "finished" };
  rerender(<List conversations={[first, changed]} />);
  expect(drawn).toEqual(["second"]);
});

// The two texts come from different places: the waiting line under the title, and the hidden words
// in the title line.
test.each([
  ["waiting_for_confirmation", I18nKey.PROJECTS$STATE_WAITING_APPROVAL],
  ["error", I18nKey.AGENT_STATUS$ERROR_OCCURRED],
])("the link to a conversation says in words that it is %s", (execution_status, words) => {
  render(<List conversations={[createConversation("first", { execution_status })]} />);
  const link = screen.getByRole("link");
  expect(link.textContent).toContain(words);
  // Buttons, other links and the title field have to stay beside the link, not inside it.
  expect(link.querySelector("button, a, input")).toBeNull();
});
