/*
 * Shows a search field for picking a conversation or, once there is one, its title with a button
 * that clears it. The parent owns the choice through source and onChange; the picker itself holds
 * just the search text, whether the list is open and whether a choice was cleared. Candidates are
 * read page by page from the active backend, then those that belong to a project are dropped, and
 * the title search narrows the rest to a few matches. That search runs on what is already loaded,
 * so typing sends no request.
 */
import { Autocomplete } from "@base-ui/react/autocomplete";
import { useQuery } from "@tanstack/react-query";
import type { Page } from "@velquin/agent-server-client";
import { MessageSquare } from "lucide-react";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useProjects } from "#/hooks/projects/use-projects.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { dropdownItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  canTurnIntoProject,
  getConversationProjectId,
  type ProjectSourceConversation,
} from "#/utils/projects/source-conversation.ts";
import { findConversationsByTitle } from "./find-conversations-by-title.ts";

/**
 * Both the size of a page and the number of usable conversations at which reading stops.
 */
const SEARCH_LIMIT = 100;
/** So far the search goes back. */
const MAX_PAGES = 10;

/** Reads on until there are enough: the agents of one project can fill many pages. */
async function readSources(active: ActiveBackend): Promise<AppConversation[]> {
  const service = connect(active, AgentServerConversationService);
  const found: AppConversation[] = [];
  let pageId: string | null = null;
  // Ends with enough conversations, after ten pages, or when no page follows. If 60 of each 100
  // are usable, it reads two pages and returns all 120, since the last page isn't cut.
  for (let count = 0; count < MAX_PAGES && found.length < SEARCH_LIMIT; count += 1) {
    // Each page is asked for with the id that the one before gave, so they can't be read side by
    // side.
    const page: Page<AppConversation> = await service.searchConversations(SEARCH_LIMIT, pageId);
    // Filtered before they are counted, so those left out don't use up the limit.
    found.push(...page.items.filter((item) => !item.broken_reason && canTurnIntoProject(item)));
    pageId = page.next_page_id;
    if (!pageId) break;
  }
  return found;
}

/** The user's latest conversations, but for those that belong to a project or have become one. */
function useCandidates() {
  const active = useActiveBackend();
  const { data: projects } = useProjects();
  const { data, isPending } = useQuery({
    // As one of the lists, it is read again once a conversation has become a project.
    queryKey: [...CONVERSATION_QUERY_KEYS.lists, "project-sources", active.backend.id],
    // The backend's id in the key above keeps the lists of different backends apart.
    queryFn: () => readSources(active),
    staleTime: 15_000,
  });
  // Filtered here and not in the query, because the projects load on their own: when they arrive
  // or change, the list is sorted out anew without another request.
  const candidates = useMemo(
    () => (data ?? []).filter((conversation) => !getConversationProjectId(conversation, projects)),
    [data, projects],
  );
  return { candidates, isPending };
}

/**
 * A title that is null or only spaces gives way to the label for something untitled.
 */
function ConversationLabel({ title }: { title: string | null }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      <MessageSquare className="text-muted size-4 shrink-0" aria-hidden />
      {/* As wide as its text, so that a title of the other direction begins where others do. */}
      <span className="flex min-w-0 flex-1">
        <span dir="auto" className="truncate">
          {title?.trim() || t(I18nKey.PROJECTS$UNTITLED_PROJECT)}
        </span>
      </span>
    </>
  );
}

type ProjectSourcePickerProps = {
  source: ProjectSourceConversation | null;
  /**
   * Gets null when the choice is cleared.
   */
  onChange: (source: ProjectSourceConversation | null) => void;
  isDisabled: boolean;
};

/** Chooses the conversation from which a project starts. */
export function ProjectSourcePicker({ source, onChange, isDisabled }: ProjectSourcePickerProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  const { candidates, isPending } = useCandidates();
  const [text, setText] = useState("");
  const [isOpen, setIsOpen] = useState(false);
  // Lets the search field take the focus when it comes back after a clear. At first it is false,
  // so the picker doesn't draw the focus to itself when it appears.
  const [wasCleared, setWasCleared] = useState(false);
  // An empty text matches every title, so an untouched field already offers the first six
  // candidates.
  const matches = useMemo(() => findConversationsByTitle(candidates, text), [candidates, text]);

  // Passes on just the fields named here, not the whole conversation. The text is emptied so that
  // the field is blank if the choice is cleared later.
  function pick({ id, title, tags, selected_workspace, workspace }: AppConversation) {
    onChange({ id, title, tags, selected_workspace, workspace });
    setText("");
    setIsOpen(false);
  }

  // The hooks all stand above this return, because React needs the same ones on every render, with
  // or without a source.
  if (source) {
    return (
      <div className={cn(formControlFieldClassName, "flex items-center gap-2 pe-1")}>
        <ConversationLabel title={source.title} />
        <button
          type="button"
          // The field that had the focus has just made place for it, and the other way round below.
          autoFocus
          aria-label={t(I18nKey.PROJECTS$SOURCE_CLEAR)}
          title={t(I18nKey.PROJECTS$SOURCE_CLEAR)}
          disabled={isDisabled}
          onClick={() => {
            setWasCleared(true);
            onChange(null);
          }}
          className="text-muted hover:text-contrast cursor-pointer rounded-md p-2 disabled:cursor-not-allowed"
        >
          <SvgXMark className="size-3.5" aria-hidden />
        </button>
      </div>
    );
  }
  // The mode "none" leaves the items as they are given, since matches has already been filtered by
  // the text.
  return (
    <Autocomplete.Root
      items={matches}
      mode="none"
      value={text}
      onValueChange={(value, { reason }) => {
        // Other reasons, such as the press of an item, are passed over: the text is a search, and
        // pick empties it itself.
        if (reason === "input-change") setText(value);
      }}
      open={isOpen}
      onOpenChange={setIsOpen}
      autoHighlight="always"
      disabled={isDisabled}
    >
      <Autocomplete.Input
        data-testid="project-source-input"
        autoFocus={wasCleared}
        aria-label={t(I18nKey.PROJECTS$SOURCE)}
        placeholder={t(I18nKey.PROJECTS$SOURCE_PLACEHOLDER)}
        onFocus={() => setIsOpen(true)}
        onBlur={() => setIsOpen(false)}
        onKeyDown={(event) => {
          // On a closed list, Escape would empty the field instead of closing the dialog.
          if (event.key === "Escape" && !isOpen) event.preventBaseUIHandler();
          // Other keys go on to the component's own handling.
          if (event.key !== "Enter") return;
          // It chooses here, and never sends the form.
          event.preventDefault();
          // With no match there is nothing to choose, so the component doesn't get the key either.
          // With one, its own handler goes on and chooses the highlighted item.
          if (matches.length === 0) event.preventBaseUIHandler();
        }}
        className={formControlFieldClassName}
      />
      <Autocomplete.Portal {...portalProps}>
        <Autocomplete.Positioner sideOffset={4} className="z-9999">
          <Autocomplete.Popup
            // The focus, and with it the list, stays until a press is complete.
            onMouseDown={(event) => event.preventDefault()}
            className="border-border-subtle bg-tertiary context-menu-box-shadow w-(--anchor-width) rounded-xl border p-1"
          >
            <Autocomplete.Status className="text-muted text-sm not-empty:p-2">
              {isPending
                ? t(I18nKey.PROJECTS$SOURCE_LOADING)
                : matches.length === 0 && t(I18nKey.PROJECTS$SOURCE_NONE)}
            </Autocomplete.Status>
            <Autocomplete.List>
              {(conversation: AppConversation) => (
                <Autocomplete.Item
                  key={conversation.id}
                  value={conversation}
                  onClick={() => pick(conversation)}
                  className={cn(
                    dropdownItemClassName,
                    "data-highlighted:bg-interactive-hover outline-none",
                  )}
                >
                  <ConversationLabel title={conversation.title} />
                </Autocomplete.Item>
              )}
            </Autocomplete.List>
          </Autocomplete.Popup>
        </Autocomplete.Positioner>
      </Autocomplete.Portal>
    </Autocomplete.Root>
  );
}
