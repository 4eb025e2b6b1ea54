/*
 * Fills the drawer with a header and the list of pull requests. It takes the open section and the
 * means of closing from the drawer's context, so it must be rendered below the provider. The
 * repository is not passed down: the list and the link to the git host each look it up themselves.
 */
import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { useWorkspaceName } from "../use-workspace-name.ts";
import { useConversationOverviewDrawer } from "../drawer-context.ts";
import { OverviewGitItemsList } from "./overview-git-items-list.tsx";
import { OverviewProviderLink } from "./overview-provider-link.tsx";

/** The open pull requests of the conversation's repository. */
export function ConversationOverviewDrawerContent() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { section, closeDrawer, openerRef } = useConversationOverviewDrawer();
  const workspaceName = useWorkspaceName();
  // Can be mounted while the section is already null, because the drawer keeps its content during
  // the closing transition. Escape must not be handled then.
  useCloseOnEscape(section !== null, closeDrawer, openerRef);
  const title = t(I18nKey.CONVERSATION$OVERVIEW_PULL_REQUESTS);
  return (
    <section aria-label={title} className="flex h-full flex-col">
      <header className="border-border-subtle flex h-11 shrink-0 items-center gap-2 border-b px-2">
        <button
          type="button"
          aria-label={t(I18nKey.BUTTON$CLOSE)}
          title={t(I18nKey.BUTTON$CLOSE)}
          onClick={() => {
            closeDrawer();
            // A closed drawer is inert, or unmounted in a narrow window, so focus left on this
            // button would be lost. The ref can be null, in which case nothing is focused.
            openerRef.current?.focus();
          }}
          className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
        >
          <X className="size-4" aria-hidden />
        </button>
        <h2 className="shrink-0 text-sm font-medium">{title}</h2>
        {workspaceName && (
          <span title={workspaceName} className="text-muted truncate text-sm">
            {workspaceName}
          </span>
        )}
        <OverviewProviderLink />
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto p-2">
        <OverviewGitItemsList />
      </div>
    </section>
  );
}
