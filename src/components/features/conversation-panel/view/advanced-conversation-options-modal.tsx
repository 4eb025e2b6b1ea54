/*
 * Puts the settings of the conversation list into a dialog, as a menu of single choices and
 * toggles. The modal supplies the frame: title, scroll area and ways to close. ConversationOptions
 * fills it with sections whose items read their mark from the preferences store and write back
 * through a store action as soon as they are chosen. Nothing is gathered for a later save, so
 * closing neither confirms nor undoes a choice.
 */
import {
  Activity,
  Archive,
  Bot,
  CalendarDays,
  CalendarPlus,
  Clock,
  EyeOff,
  Folder,
  GitBranch,
  Info,
  List,
  Tag,
  Wrench,
} from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { BaseModalDescription } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useScrollFade } from "#/hooks/page/use-scroll-fade.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import { cn } from "#/utils/cn.ts";
import type { BackendKind } from "../types.ts";
import { formatAutomationName } from "./format-automation-name.ts";
import { LayoutMenuItem } from "./layout-menu-item.tsx";
import { getByLocationLabelKey } from "./layout-presets.ts";
import { MenuSection } from "./menu-section.tsx";
import { moveThroughMenu } from "./move-through-menu.ts";
import { OlderConversationsToggle } from "./older-conversations-toggle.tsx";

/**
 * The backend kind only picks the wording of the location item. The automation names serve as
 * React keys and as the values that are compared and toggled in the store, so they must be unique
 * and unformatted; formatAutomationName is for the label alone.
 */
type OptionsProps = { backendKind: BackendKind; automationNameFacets: string[] };

/**
 * Returns a fragment without a container, so it has to stand inside the element that has the menu
 * role and handles the keys. Items of a single choice compare one store value with different
 * constants, which leaves at most one of them marked; each toggle item stands for a setting of its
 * own and can be on beside others.
 */
function ConversationOptions({ backendKind, automationNameFacets }: OptionsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Actions without an argument are handed to onSelect as they are, so they must work when called
  // apart from this object. Those that need a value are wrapped in a function.
  const preferences = useConversationPanelPreferences();
  // The automation filter mode does two things: it marks one of three items, and at
  // "only-automations" it also brings out a toggle for each automation name. Leaving that mode
  // takes the toggles out of the menu, but nothing here clears the names already selected.
  const { organizeMode, groupBy, conversationSort, threadScope, automationFilterMode } =
    preferences;
  // The location and tag items need this check as well as groupBy, which keeps a value in
  // chronological mode too. Choosing the chronological item sets groupBy to "location"; by groupBy
  // alone, the location item would then be marked along with it. Both fields go into one
  // applyLayoutSettings call, so that an item sets the whole pair it is marked by.
  const isGrouped = organizeMode === "grouped";
  return (
    <>
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$ORGANIZE)}>
        <LayoutMenuItem
          icon={Folder}
          label={t(getByLocationLabelKey(backendKind))}
          selected={isGrouped && groupBy === "location"}
          onSelect={() =>
            preferences.applyLayoutSettings({ organizeMode: "grouped", groupBy: "location" })
          }
        />
        <LayoutMenuItem
          icon={Tag}
          label={t(I18nKey.CONVERSATION_PANEL$BY_TAG)}
          selected={isGrouped && groupBy === "tag"}
          onSelect={() =>
            preferences.applyLayoutSettings({ organizeMode: "grouped", groupBy: "tag" })
          }
        />
        <LayoutMenuItem
          icon={CalendarDays}
          label={t(I18nKey.CONVERSATION_PANEL$CHRONOLOGICAL)}
          selected={!isGrouped}
          onSelect={() =>
            preferences.applyLayoutSettings({ organizeMode: "chronological", groupBy: "location" })
          }
        />
      </MenuSection>
      <Separator inset="menu" />
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$SORT_BY)}>
        <LayoutMenuItem
          icon={CalendarPlus}
          label={t(I18nKey.CONVERSATION_PANEL$SORT_CREATED)}
          selected={conversationSort === "created"}
          onSelect={() => preferences.setConversationSort("created")}
        />
        <LayoutMenuItem
          icon={Clock}
          label={t(I18nKey.CONVERSATION_PANEL$SORT_UPDATED)}
          selected={conversationSort === "updated"}
          onSelect={() => preferences.setConversationSort("updated")}
        />
      </MenuSection>
      <Separator inset="menu" />
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$THREADS)}>
        <LayoutMenuItem
          icon={List}
          label={t(I18nKey.CONVERSATION_PANEL$ALL_THREADS)}
          selected={threadScope === "all"}
          onSelect={() => preferences.setThreadScope("all")}
        />
        <LayoutMenuItem
          icon={Activity}
          label={t(I18nKey.CONVERSATION_PANEL$RELEVANT_THREADS)}
          selected={threadScope === "relevant"}
          onSelect={() => preferences.setThreadScope("relevant")}
        />
      </MenuSection>
      <Separator inset="menu" />
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$SHOW)}>
        <LayoutMenuItem
          variant="toggle"
          icon={Archive}
          label={t(I18nKey.CONVERSATION_PANEL$SHOW_ARCHIVED)}
          selected={preferences.showArchivedConversations}
          onSelect={preferences.toggleShowArchivedConversations}
        />
        <OlderConversationsToggle />
      </MenuSection>
      <Separator inset="menu" />
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$AUTOMATIONS)}>
        <LayoutMenuItem
          icon={List}
          label={t(I18nKey.CONVERSATION_PANEL$AUTOMATIONS_ALL)}
          selected={automationFilterMode === "all"}
          onSelect={() => preferences.setAutomationFilterMode("all")}
        />
        <LayoutMenuItem
          icon={EyeOff}
          label={t(I18nKey.CONVERSATION_PANEL$AUTOMATIONS_HIDE)}
          selected={automationFilterMode === "hide-automations"}
          onSelect={() => preferences.setAutomationFilterMode("hide-automations")}
        />
        <LayoutMenuItem
          icon={Wrench}
          label={t(I18nKey.CONVERSATION_PANEL$AUTOMATIONS_ONLY)}
          selected={automationFilterMode === "only-automations"}
          onSelect={() => preferences.setAutomationFilterMode("only-automations")}
        />
        {automationFilterMode === "only-automations" &&
          automationNameFacets.map((name) => (
            <LayoutMenuItem
              key={name}
              variant="toggle"
              icon={Wrench}
              label={formatAutomationName(name, t)}
              selected={preferences.selectedAutomationNames.includes(name)}
              onSelect={() => preferences.toggleAutomationName(name)}
            />
          ))}
      </MenuSection>
      <Separator inset="menu" />
      <MenuSection caption={t(I18nKey.CONVERSATION_PANEL$METADATA)}>
        <LayoutMenuItem
          variant="toggle"
          icon={GitBranch}
          label={t(I18nKey.CONVERSATION_PANEL$REPO_BRANCH)}
          selected={preferences.showRepoBranchMetadata}
          onSelect={preferences.toggleShowRepoBranchMetadata}
        />
        <LayoutMenuItem
          variant="toggle"
          icon={Bot}
          label={t(I18nKey.CONVERSATION_PANEL$LLM_MODEL)}
          selected={preferences.showLlmProfiles}
          onSelect={preferences.toggleShowLlmProfiles}
        />
        <LayoutMenuItem
          variant="toggle"
          icon={Tag}
          label={t(I18nKey.CONVERSATION_PANEL$TAG_CHIPS)}
          selected={preferences.showTagsMetadata}
          onSelect={preferences.toggleShowTagsMetadata}
        />
        <LayoutMenuItem
          variant="toggle"
          icon={Info}
          label={t(I18nKey.CONVERSATION_PANEL$HOVER_METADATA)}
          selected={preferences.showHoverMetadata}
          onSelect={preferences.toggleShowHoverMetadata}
        />
      </MenuSection>
    </>
  );
}

/**
 * Everything but onClose goes on to ConversationOptions as rest props, so a field added to
 * OptionsProps gets there without a change in the modal.
 */
type AdvancedConversationOptionsModalProps = OptionsProps & { onClose: () => void };

/** Every choice about the list, one by one. Each takes effect at once. */
export function AdvancedConversationOptionsModal({
  onClose,
  ...options
}: AdvancedConversationOptionsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Belongs on the element with the maximum height and the overflow. The menu inside it grows with
  // its content and has nothing to scroll.
  const scrollerRef = useRef<HTMLDivElement>(null);
  // Says for the top and the bottom whether options are hidden beyond that edge, and colours the
  // border there. The borders are present all along, only transparent, so that showing one doesn't
  // shift the options.
  const hidden = useScrollFade(scrollerRef);
  // Names both the dialog and the menu inside it, which has no visible heading of its own to be
  // labelled by.
  const title = t(I18nKey.CONVERSATION_PANEL$ADVANCED_OPTIONS);
  // The dialog itself, the footer button and the close button all end in the same onClose. Keys
  // are handled once, on the menu element, which works because key events bubble up from the
  // focused item.
  return (
    <SettingsDialog
      isOpen
      testId="advanced-conversation-options"
      title={title}
      onClose={onClose}
      footer={
        <BrandButton type="button" variant="secondary" onClick={onClose}>
          {t(I18nKey.BUTTON$CLOSE)}
        </BrandButton>
      }
    >
      <BaseModalDescription>
        {t(I18nKey.CONVERSATION_PANEL$ADVANCED_OPTIONS_DESCRIPTION)}
      </BaseModalDescription>
      <div
        ref={scrollerRef}
        className={cn(
          "custom-scrollbar-always -mx-3 max-h-[60dvh] overflow-y-auto border-y border-transparent",
          hidden.top && "border-t-border",
          hidden.bottom && "border-b-border",
        )}
      >
        <div role="menu" aria-label={title} onKeyDown={moveThroughMenu} className="px-1 py-0.5">
          <ConversationOptions {...options} />
        </div>
      </div>
      {/* Behind the options, which so have the keyboard when the dialog opens. */}
      <ModalCloseButton onClose={onClose} />
    </SettingsDialog>
  );
}
