/*
 * Shows one skill in a dialog, with its source, a switch, the description, all its pills and its
 * full text, and with buttons to close the dialog or to use the skill. Using it closes the dialog,
 * leaves a message in the conversation store and goes to the conversations page, in that order.
 * The dialog keeps no state itself: the parent says whether the skill is enabled and takes the
 * dialog away when `onClose` is called.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import {
  DetailsBlock,
  DetailsText,
} from "#/components/blocks/conversation-details/details-row.tsx";
import { ADD_SKILL_EXAMPLE_COMMAND } from "#/components/blocks/skills/add-skill-example.ts";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { SkillIconBadge } from "#/components/blocks/skills/skill-icon-badge.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgMessageSquareShare } from "#/icons/message-square-share.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { buildSkillPills } from "./build-skill-pills.tsx";
import { describeSkill } from "./describe-skill.ts";
import { SkillSource } from "./skill-source.tsx";

type SkillDetailModalProps = {
  skill: SkillRecord;
  /**
   * Sets the switch and its label, and also decides whether the skill can be used: the button for
   * that is disabled while the skill is.
   */
  isEnabled: boolean;
  /**
   * Gets the wanted state. The label beside the switch changes only when the parent passes the new
   * `isEnabled`.
   */
  onToggle: (name: string, isEnabled: boolean) => void;
  /**
   * Called from the backdrop, from both close buttons and at the start of a conversation.
   */
  onClose: () => void;
};

/** All that is known of a skill, and a way to begin a conversation with it. */
export function SkillDetailModal({ skill, isEnabled, onToggle, onClose }: SkillDetailModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { name, source, content } = skill;
  // The same text as on the card, but shown whole and with its line breaks. If the skill has no
  // description of its own, this comes from `content`, so the same words can appear again in the
  // full text below.
  const description = describeSkill(skill);

  // Doesn't look at `isEnabled` itself: it relies on the button that calls it being disabled for a
  // skill that is off.
  function startWithSkill() {
    // The parent decides whether the dialog is shown, so it has to be told; changing the page
    // isn't relied on to do it.
    onClose();
    // Every skill but this one does something without being told more.
    const message = name === "add-skill" ? ADD_SKILL_EXAMPLE_COMMAND : `/${name} `;
    // For a skill "logo" the message is "/logo ", and the space at the end separates the command
    // from whatever is typed after it. The message is stored before the page changes, so that it
    // is already there when the next page is drawn. `getState` reaches the store at the click
    // without subscribing the dialog to it.
    useConversationStore.getState().setMessageToSend(message, "home");
    navigate("/conversations");
  }

  // The body has no padding or gaps: the heading, the scrolling middle and the row of buttons each
  // bring their own. The middle alone scrolls once the dialog reaches 85dvh, so a long text
  // doesn't carry the buttons away. The wider padding at the end of the heading leaves room for
  // the close button.
  return (
    <ModalBackdrop aria-label={name} onClose={onClose}>
      <ModalBody
        testID="skill-detail-modal"
        width="lg"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative max-h-[85dvh] items-stretch gap-0 p-0")}
      >
        <div className="flex min-w-0 gap-3 p-6 pe-14">
          <SkillIconBadge name={name} />
          <div className="flex min-w-0 flex-col gap-0.5">
            <h2
              data-testid={`skill-modal-name-${name}`}
              className={cn(modalTitleClassName, "wrap-anywhere")}
            >
              {name}
            </h2>
            {source && <SkillSource name={name} source={source} testId="skill-modal" />}
          </div>
        </div>
        <div
          data-testid="skill-detail-modal-content"
          className="flex min-h-0 flex-col gap-5 overflow-y-auto px-6 py-1 text-sm"
        >
          <div data-testid={`skill-modal-enable-row-${name}`}>
            <SettingsSwitch
              testId={`skill-modal-toggle-${name}`}
              togglePosition="right"
              isToggled={isEnabled}
              onToggle={(next) => onToggle(name, next)}
            >
              {t(isEnabled ? I18nKey.SETTINGS$SKILLS_ENABLED : I18nKey.SETTINGS$SKILLS_DISABLED)}
            </SettingsSwitch>
          </div>
          {description && (
            <p
              data-testid={`skill-modal-description-${name}`}
              dir="auto"
              className="text-modal-description text-start wrap-anywhere whitespace-pre-line"
            >
              {description}
            </p>
          )}
          <SkillCardPillRow
            pills={buildSkillPills(skill, t, { withDetails: true })}
            testId={`skill-modal-pills-${name}`}
          />
          {content && (
            <div data-testid={`skill-modal-field-content-${name}`}>
              <DetailsBlock title={t(I18nKey.SETTINGS$SKILLS_CONTENT)}>
                <DetailsText>{content}</DetailsText>
              </DetailsBlock>
            </div>
          )}
        </div>
        <div
          data-testid="skill-detail-modal-actions"
          className="flex flex-wrap justify-end gap-2 p-6"
        >
          <BrandButton
            type="button"
            variant="secondary"
            testId="skill-detail-close"
            onClick={onClose}
          >
            {t(I18nKey.BUTTON$CLOSE)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            testId={`skill-detail-use-skill-${name}`}
            isDisabled={!isEnabled}
            startContent={<SvgMessageSquareShare className="size-4" aria-hidden />}
            onClick={startWithSkill}
          >
            {t(I18nKey.SETTINGS$SKILLS_USE_SKILL_BUTTON)}
          </BrandButton>
        </div>
        <ModalCloseButton testId="skill-detail-modal-close" onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}
