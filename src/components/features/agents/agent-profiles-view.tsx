/*
 * Switches one page between the list of agent profiles and the editor; `opened` alone decides
 * which of them is drawn. A choice in the list and a section named in the address go through the
 * same mutation, which fetches the profile and loads the editor's code before `show` swaps the
 * views. Until then the list stays in place, and it also stays after a failure, with a toast.
 * Closing the editor has the profiles fetched again.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { Info } from "lucide-react";
import { useEffect, useEffectEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME } from "#/api/agent-profiles/agent-profiles-service.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { Typography } from "#/ui/typography.tsx";
import { readAgentSection } from "#/utils/extensions/agent-section-address.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";
import {
  openAgentProfile,
  openNewAgentProfile,
  type OpenedAgentProfile,
} from "./editor/open-agent-profile.ts";
import { AgentProfilesLibrary } from "./list/agent-profiles-library.tsx";
import { FirstLlmProfile } from "./list/first-llm-profile.tsx";

/**
 * The import runs on demand; the mutation below calls `load` ahead of the swap, so that the code
 * is there when the editor is first drawn.
 */
const AgentProfileEditor = createLaterComponent(
  async () => (await import("./editor/agent-profile-editor.tsx")).AgentProfileEditor,
);

function MovedNote() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const titleId = useId();
  return (
    <aside
      aria-labelledby={titleId}
      className="border-border-subtle flex gap-3 rounded-lg border p-4 text-sm"
    >
      <Info className="text-muted mt-0.5 size-4 shrink-0" aria-hidden />
      <div className="flex flex-col gap-1">
        <p id={titleId} className="text-contrast">
          {t(I18nKey.SETTINGS$AGENT_SETUP_MOVED_TITLE)}
        </p>
        <p className="text-muted">{t(I18nKey.SETTINGS$AGENT_SETUP_MOVED_MESSAGE)}</p>
      </div>
    </aside>
  );
}

/** The agent profiles of the active backend: their list, or the editor in its place. */
export function AgentProfilesView() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const rootRef = useRef<HTMLDivElement>(null);
  const [opened, setOpened] = useState<OpenedAgentProfile | null>(null);

  // The root element stays mounted through the swap and can therefore take the focus. Its
  // `tabIndex` of -1 lets a script focus it without making it a stop for the Tab key.
  function show(next: OpenedAgentProfile | null) {
    setOpened(next);
    // What had the focus goes away, and the next view is read from its beginning.
    rootRef.current?.focus({ preventScroll: true });
    // Scrolling is left to this call because it aligns the top of the page, whereas focusing might
    // only bring some part of it into sight.
    rootRef.current?.scrollIntoView();
  }

  const { mutate: open, isPending: isOpening } = useMutation({
    /** Takes a profile's name, or null for a new one. */
    async mutationFn(name: string | null) {
      // Both run side by side, so the wait is that of the slower one. If either fails, the whole
      // mutation does.
      const [opened] = await Promise.all([
        name === null ? openNewAgentProfile(queryClient) : openAgentProfile(queryClient, name),
        AgentProfileEditor.load(),
      ]);
      return opened;
    },
    // Also reached when the editor's code can't be loaded, not only when the request for the
    // profile fails.
    onError(error) {
      console.error("Failed to fetch agent profile:", error);
      displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
    },
    meta: { disableToast: true },
  });
  // React Query runs a callback given to `mutate` only for the latest call and only while the
  // component is mounted, so a slow answer doesn't replace a later choice.
  const openEditor = (name: string | null) => open(name, { onSuccess: show });

  const { currentSearch } = useNavigation();
  // An effect event isn't a dependency, so the effect below runs on mounting only: a later change
  // of the address doesn't open the editor.
  const openFromAddress = useEffectEvent(() => {
    const firstSection = readAgentSection(currentSearch);
    if (!firstSection) return;
    open(WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME, {
      onSuccess: (agent) => show({ ...agent, firstSection }),
    });
  });
  useEffect(() => openFromAddress(), []);

  function close() {
    // The list comes back at once, from what is cached, without waiting for the refresh.
    show(null);
    // A save that failed may have got some of the way.
    void queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all });
  }

  return (
    <div
      ref={rootRef}
      tabIndex={-1}
      data-testid="agent-profiles-page"
      className="mx-auto flex w-full max-w-200 flex-col gap-6 px-4 py-6 outline-none md:px-6"
    >
      {opened ? (
        <AgentProfileEditor opened={opened} onClose={close} />
      ) : (
        <>
          <header className="flex flex-col gap-1">
            <Typography.PageTitle>{t(I18nKey.SETTINGS$NAV_AGENT)}</Typography.PageTitle>
            <Typography.Paragraph className="text-muted">
              {t(I18nKey.SETTINGS$PAGE_AGENT_PROFILES_SUBLINE)}
            </Typography.Paragraph>
          </header>
          <FirstLlmProfile />
          <MovedNote />
          <AgentProfilesLibrary
            isOpening={isOpening}
            onAddProfile={() => openEditor(null)}
            onEditProfile={({ name }) => openEditor(name)}
          />
        </>
      )}
    </div>
  );
}
