/*
 * Shows the head of a shared conversation: the logo as a link to the conversations, the title or a
 * general text in its place, and a line for each known fact. The facts are pairs of label and
 * value, and a pair without a value is left out. The creator is looked up by user id, so that line
 * can appear later than the others.
 */
import type { SharedConversation } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { SvgVelquinLogo } from "#/assets/branding/velquin-logo.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useCloudOrgMember } from "#/hooks/cloud/use-cloud-org-member.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";

export function SharedConversationHeader({ conversation }: { conversation: SharedConversation }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { title, selected_branch, selected_repository, llm_model } = conversation;
  const userId = conversation.created_by_user_id;
  const { data: creator, isLoading } = useCloudOrgMember(userId);
  // While the lookup runs the creator's value is null, so that the bare user id doesn't show first
  // and then give way to the e-mail address. If the lookup ends without an address, the id is
  // shown.
  const facts = [
    { label: I18nKey.CONVERSATION$BRANCH, value: selected_branch },
    { label: I18nKey.CONVERSATION$REPOSITORY, value: selected_repository },
    { label: I18nKey.LLM$MODEL, value: llm_model },
    { label: I18nKey.CONVERSATION$CREATED_BY, value: isLoading ? null : creator?.email || userId },
  ];
  // The bdi elements keep a title or value in a right-to-left script from reordering the text
  // around it.
  return (
    <header className="mx-auto flex w-full max-w-3xl items-start gap-4 px-4 py-4">
      <NavigationLink
        to="/conversations"
        aria-label={t(I18nKey.BRANDING$VELQUIN_LOGO)}
        className="text-contrast shrink-0"
      >
        <SvgVelquinLogo
          width={46}
          height={30}
          aria-hidden
          className="[&_path:not([fill=transparent])]:fill-current"
        />
      </NavigationLink>
      <div className="min-w-0 wrap-anywhere">
        <Typography.PageTitle>
          <bdi>{title || t(I18nKey.CONVERSATION$SHARED_CONVERSATION)}</bdi>
        </Typography.PageTitle>
        {facts.map(
          ({ label, value }) =>
            value && (
              <p key={label} className="text-muted text-sm">
                {t(label)}: <bdi>{value}</bdi>
              </p>
            ),
        )}
      </div>
    </header>
  );
}
