/*
 * Shows the onboarding checklist in the sidebar, or an empty block of the remembered height while
 * the answer is still on its way. The offer is settled first, and the list with its own queries is
 * mounted only when the offer stands. The visible list stores its height for the active backend,
 * the placeholder reads it on a later load, and the branch without a checklist resets it.
 */
import { ChevronDown, X } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { ChecklistRoom, rememberChecklistHeight } from "./checklist-room.tsx";
import { SidebarOnboardingChecklistItem } from "./sidebar-onboarding-checklist-item.tsx";
import { markSlackInviteOpened } from "./use-checklist-completion.ts";
import { useIsChecklistOffered } from "./use-is-checklist-offered.ts";
import { useSidebarOnboardingChecklist } from "./use-sidebar-onboarding-checklist.ts";

/**
 * Mounted for its effect: it passes null as the height of the active backend, and again when the
 * backend changes, since heights are kept per backend id. Otherwise a height from an earlier visit
 * would go on reserving room for a list that doesn't come.
 */
function NoChecklist() {
  const { backend } = useActiveBackend();
  useEffect(() => rememberChecklistHeight(backend.id, null), [backend.id]);
  return null;
}

function OfferedChecklist() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const {
    isLoading,
    items,
    completedCount,
    isMinimized,
    setMinimized,
    isDismissedPending,
    dismiss,
  } = useSidebarOnboardingChecklist();
  const { backend } = useActiveBackend();
  const sectionRef = useRef<HTMLElement>(null);
  // Without a dependency list this runs after every render, so minimizing or a different number of
  // rows stores the new height. While loading or once all is done, the section isn't mounted and
  // the ref is null, so the height that the placeholder needs, or the reset by NoChecklist, isn't
  // overwritten.
  useEffect(() => {
    if (sectionRef.current) rememberChecklistHeight(backend.id, sectionRef.current.offsetHeight);
  });
  // Has to come before the counts are compared: unknown items count as not done, so the list would
  // appear with ticks missing and then change.
  if (isLoading) return <ChecklistRoom />;
  if (completedCount === items.length) return <NoChecklist />;

  return (
    <section
      ref={sectionRef}
      data-testid="sidebar-onboarding-checklist"
      data-minimized={isMinimized}
      className="p-2"
    >
      {/* The whole row is the button, but for the one that lies on it. */}
      <header className="relative flex items-center gap-2 rounded-md px-2 py-1.5 text-sm">
        <button
          type="button"
          aria-expanded={!isMinimized}
          aria-label={t(
            isMinimized
              ? I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_EXPAND
              : I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_COLLAPSE,
          )}
          onClick={() => setMinimized(!isMinimized)}
          className="hover:bg-interactive-hover absolute inset-0 cursor-pointer rounded-md"
        />
        <div className="pointer-events-none relative flex min-w-0 flex-wrap items-center gap-x-2">
          <h2 className="text-contrast font-medium">
            {t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_TITLE)}
          </h2>
          <span className="text-muted text-xs">
            {t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_PROGRESS, { completed: completedCount })}
          </span>
        </div>
        <ChevronDown
          aria-hidden
          className={cn(
            "text-muted pointer-events-none relative ms-auto size-4 shrink-0 transition-transform motion-reduce:transition-none",
            isMinimized && "-rotate-90 rtl:rotate-90",
          )}
        />
        <button
          type="button"
          aria-label={t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_DISMISS)}
          title={t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_DISMISS)}
          disabled={isDismissedPending}
          onClick={dismiss}
          className="text-muted hover:bg-interactive-hover hover:text-contrast relative cursor-pointer rounded-md p-1 disabled:cursor-not-allowed disabled:opacity-50"
        >
          <X className="size-4" aria-hidden />
        </button>
      </header>
      {!isMinimized && (
        <ul className="mt-1 flex flex-col gap-0.5">
          {items.map(({ isComplete, ...item }) => (
            <SidebarOnboardingChecklistItem
              key={item.id}
              item={item}
              isComplete={isComplete}
              onActivate={({ id }) => {
                // No backend data feeds this item, so the click itself marks it as done. For the
                // other ids nothing is recorded here.
                if (id === "join-slack") markSlackInviteOpened();
              }}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

/** What a new user should try, with what is done already. */
export function SidebarOnboardingChecklist() {
  const isOffered = useIsChecklistOffered();
  // Null must be caught before the truth test below, which would take "not known yet" for "not
  // offered" and reset the stored height.
  if (isOffered === null) return <ChecklistRoom />;
  return isOffered ? <OfferedChecklist /> : <NoChecklist />;
}
