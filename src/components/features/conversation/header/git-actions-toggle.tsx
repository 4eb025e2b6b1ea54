/*
 * Pairs a header button with the git actions menu that is anchored to it. Whether the menu is open
 * is local state: the button flips it, and the menu can only clear it through `onClose`.
 */
import { GitBranch } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { GitActionsMenu } from "#/components/blocks/git/git-actions-menu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { HeaderToggle } from "./header-toggle.tsx";

type GitActionsToggleProps = {
  isArchived: boolean;
  gitProvider: string;
};

/** Opens what is usually asked of the agent in a repository. */
export function GitActionsToggle({ isArchived, gitProvider }: GitActionsToggleProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  // Names the button for assistive technology at any width; as text beside the icon it shows only
  // once the container is wide enough.
  const label = t(I18nKey.CONVERSATION$OVERVIEW_DIFF_GIT_ACTIONS);
  // The tooltip is kept for archived conversations, where it says why the button does nothing.
  // `HeaderToggle` also drops the click there, so a press cannot open the menu.
  return (
    <>
      <HeaderToggle
        ref={buttonRef}
        testId="git-actions-toggle"
        label={label}
        isArchived={isArchived}
        isHighlighted={isOpen}
        isTooltipHidden={!isArchived}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="gap-1.5 px-2 text-sm"
      >
        <GitBranch className="size-4" aria-hidden />
        <span className="hidden @xl:inline">{label}</span>
      </HeaderToggle>
      {isOpen && (
        <GitActionsMenu
          anchorRef={buttonRef}
          onClose={() => setIsOpen(false)}
          gitProvider={gitProvider}
        />
      )}
    </>
  );
}
