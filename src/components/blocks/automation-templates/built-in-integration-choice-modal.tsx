/*
 * Lets the user choose between a built-in integration and an automation that polls, on two tabs of
 * one dialog. The active tab is the only state; it picks the panel, which is an Option with a
 * text, a body and one button. isConnected changes the built-in side: a connected user sees an
 * example of use and a button that closes, another sees the features and a button to connect. The
 * decisions themselves go to the parent through the callbacks.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { ArrowRight, Clock, Link, Settings, SlidersHorizontal } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { BrandBadge } from "#/components/shared/badge.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";

/** What a user writes there, in any language. */
const USAGE_EXAMPLE = "@velquin Please complete this task!";

/**
 * Root of the element ids and test ids. A tab and its panel name each other by them, as in
 * "built-in-integration-choice-tab-polling" and "built-in-integration-choice-panel-polling", so
 * both sides must be built in the same way.
 */
const ID_ROOT = "built-in-integration-choice";

/**
 * The const assertion keeps the ids as literals, from which the type of activeTab is derived. The
 * panel treats whatever isn't "built-in" as polling, so a third tab would need a branch of its
 * own.
 */
const TABS = [
  { id: "built-in", label: I18nKey.AUTOMATION_SETUP_CHOICE$BUILT_IN_TAB, isRecommended: true },
  { id: "polling", label: I18nKey.AUTOMATION_SETUP_CHOICE$MCP_TAB, isRecommended: false },
] as const;

/**
 * The text serves as the React key too, so it must not occur twice in one list.
 */
type Feature = { icon: ReactNode; text: I18nKey };

/**
 * One element can stand in several rows, as React elements are immutable descriptions and not
 * mounted nodes.
 */
const check = <SvgCheckmark className="text-success size-3.5" />;
/**
 * Shown only while the user isn't connected; after that the usage example takes their place.
 */
const BUILT_IN_FEATURES: Feature[] = [
  { icon: check, text: I18nKey.AUTOMATION_SETUP_CHOICE$BUILT_IN_FEATURE_READY },
  { icon: check, text: I18nKey.AUTOMATION_SETUP_CHOICE$BUILT_IN_FEATURE_EVENT_DRIVEN },
  { icon: check, text: I18nKey.AUTOMATION_SETUP_CHOICE$BUILT_IN_FEATURE_WORKFLOW },
];
/**
 * Shown whether or not the user is connected, since the polling side doesn't look at isConnected.
 */
const POLLING_FEATURES: Feature[] = [
  { icon: <Link />, text: I18nKey.AUTOMATION_SETUP_CHOICE$POLLING_FEATURE_MCP },
  { icon: <Clock />, text: I18nKey.AUTOMATION_SETUP_CHOICE$POLLING_FEATURE_SCHEDULE },
  { icon: <SlidersHorizontal />, text: I18nKey.AUTOMATION_SETUP_CHOICE$POLLING_FEATURE_CUSTOMIZE },
];

/**
 * Each text gets the name, and i18next ignores it where a translation has no placeholder for it.
 * The icons are hidden from screen readers, and their fixed width lines up the texts.
 */
function FeatureList({ features, name }: { features: Feature[]; name: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ul className="flex flex-col gap-2">
      {features.map(({ icon, text }) => (
        <li key={text} className="flex items-center gap-2">
          <span aria-hidden className="text-muted flex w-4 shrink-0 justify-center [&>svg]:size-4">
            {icon}
          </span>
          {t(text, { name })}
        </li>
      ))}
    </ul>
  );
}

/**
 * Lays out the head of a panel the same way for both tabs; the children, here a body and a button,
 * follow in the same column, which lets the button move to the end with self-end.
 */
function Option({
  testId,
  logo,
  title,
  description,
  children,
}: {
  testId: string;
  logo: ReactNode;
  title: string;
  description: string;
  children: ReactNode;
}) {
  return (
    <div data-testid={testId} className="flex flex-col gap-4 text-sm">
      <div className="flex items-start gap-3">
        {logo}
        <div className="flex min-w-0 flex-col gap-1">
          <h3 className="text-contrast font-medium">{title}</h3>
          <p className="text-muted">{description}</p>
        </div>
      </div>
      {children}
    </div>
  );
}

type BuiltInIntegrationChoiceModalProps = {
  integration: IntegrationCatalogEntry;
  /** The user can write to it from there already. */
  isConnected: boolean;
  /**
   * Handed to the backdrop and the close button and, for a connected user, to the main button of
   * the built-in tab.
   */
  onClose: () => void;
  /**
   * Called only while isConnected is false. The dialog doesn't call onClose after it, so closing
   * is up to the parent.
   */
  onUseBuiltIn: () => void;
  /**
   * Called by the button of the polling tab and, like onUseBuiltIn, not followed by onClose.
   */
  onContinuePolling: () => void;
};

/** Offers what a cloud does by itself before an automation is set up that does the same. */
export function BuiltInIntegrationChoiceModal({
  integration,
  isConnected,
  onClose,
  onUseBuiltIn,
  onContinuePolling,
}: BuiltInIntegrationChoiceModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [activeTab, setActiveTab] = useState<(typeof TABS)[number]["id"]>("built-in");
  const { name } = integration;
  const title = t(I18nKey.AUTOMATION_SETUP_CHOICE$TITLE);
  // A key and not yet a text: it is translated below, where the name is filled in.
  const description = isConnected
    ? I18nKey.AUTOMATION_SETUP_CHOICE$CONNECTED_DESCRIPTION
    : I18nKey.AUTOMATION_SETUP_CHOICE$DESCRIPTION;
  return (
    <ModalBackdrop aria-label={title} onClose={onClose}>
      <ModalBody
        testID={`${ID_ROOT}-modal`}
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative items-stretch")}
      >
        <ModalCloseButton testId={`${ID_ROOT}-modal-close`} onClose={onClose} />
        <div className="flex flex-col gap-2 pe-8">
          <h2 className={modalTitleClassName}>{title}</h2>
          <p className="text-modal-description text-sm">{t(description, { name })}</p>
        </div>
        <TabList aria-label={title} className="border-divider flex border-b text-sm">
          {TABS.map(({ id, label, isRecommended }) => (
            <TabButton
              key={id}
              id={`${ID_ROOT}-tab-${id}`}
              panelId={`${ID_ROOT}-panel-${id}`}
              isActive={id === activeTab}
              onClick={() => setActiveTab(id)}
            >
              {t(label)}
              {isRecommended && (
                <BrandBadge className="ms-2 px-2 text-xs">
                  {t(I18nKey.SETTINGS$SKILLS_RECOMMENDED)}
                </BrandBadge>
              )}
            </TabButton>
          ))}
        </TabList>
        <div
          // Else the button of one tab fades into that of the other.
          key={activeTab}
          role="tabpanel"
          id={`${ID_ROOT}-panel-${activeTab}`}
          aria-labelledby={`${ID_ROOT}-tab-${activeTab}`}
        >
          {activeTab === "built-in" ? (
            <Option
              testId={`${ID_ROOT}-option-built-in`}
              logo={<McpLogoBadge entry={integration} />}
              title={name}
              description={t(I18nKey.AUTOMATION_SETUP_CHOICE$BUILT_IN_DESCRIPTION, { name })}
            >
              {isConnected ? (
                <code
                  data-testid={`${ID_ROOT}-example`}
                  className="bg-surface-raised text-contrast rounded-md px-3 py-2 font-mono text-xs"
                >
                  {USAGE_EXAMPLE}
                </code>
              ) : (
                <FeatureList features={BUILT_IN_FEATURES} name={name} />
              )}
              <BrandButton
                type="button"
                variant="primary"
                testId={`${ID_ROOT}-use-built-in`}
                onClick={isConnected ? onClose : onUseBuiltIn}
                className="self-end"
              >
                {isConnected
                  ? t(I18nKey.BUTTON$CLOSE)
                  : t(I18nKey.AUTOMATION_SETUP_CHOICE$CONNECT_ACTION, { name })}
                {!isConnected && <ArrowRight className="size-4 rtl:-scale-x-100" aria-hidden />}
              </BrandButton>
            </Option>
          ) : (
            <Option
              testId={`${ID_ROOT}-option-polling`}
              logo={
                <span
                  aria-hidden
                  className="border-border text-contrast flex size-10 shrink-0 items-center justify-center rounded-lg border"
                >
                  <Settings className="size-5" />
                </span>
              }
              title={t(I18nKey.AUTOMATION_SETUP_CHOICE$POLLING_TITLE)}
              description={t(I18nKey.AUTOMATION_SETUP_CHOICE$POLLING_DESCRIPTION, { name })}
            >
              <FeatureList features={POLLING_FEATURES} name={name} />
              <BrandButton
                type="button"
                variant="tertiary"
                testId={`${ID_ROOT}-continue-polling`}
                onClick={onContinuePolling}
                className="self-end"
              >
                {t(I18nKey.AUTOMATION_SETUP_CHOICE$POLLING_ACTION)}
                <ArrowRight className="size-4 rtl:-scale-x-100" aria-hidden />
              </BrandButton>
            </Option>
          )}
        </div>
      </ModalBody>
    </ModalBackdrop>
  );
}
