import { Globe, Monitor, Server } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SvgVelquinLogoWhite } from "#/assets/branding/velquin-logo-white.tsx";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AgentServerGuidance, type AgentServerLocation } from "./agent-server-guidance.tsx";
import { AnimatedPanelHeight } from "./animated-panel-height.tsx";
import { BackendOptionTab } from "./backend-option-tab.tsx";
import { CloudLoginColumn } from "./cloud-login-column.tsx";
import { ManualConnectionColumn } from "./manual-connection-column.tsx";
import type { OnBackendConnected } from "./on-backend-connected.ts";

const TEST_ID_ROOT = "add-backend";
const PANEL_ID = "add-backend-selected-panel";

const OPTIONS = [
  {
    value: "cloud",
    titleKey: I18nKey.BACKEND$CLOUD_TITLE,
    descriptionKey: I18nKey.BACKEND$CLOUD_OPTION_DESCRIPTION,
    icon: (
      <SvgVelquinLogoWhite
        width={18}
        height={18}
        className="[&_path:not([fill=transparent])]:fill-current"
      />
    ),
  },
  {
    value: "agent-server",
    titleKey: I18nKey.BACKEND$AGENT_SERVER_TITLE,
    descriptionKey: I18nKey.BACKEND$AGENT_SERVER_OPTION_DESCRIPTION,
    icon: <Server className="size-4" />,
  },
] as const;

type Option = (typeof OPTIONS)[number]["value"];

/** What a user picks from who has more than one way to connect. */
export function AddBackendChooser({
  onConnected,
  source,
}: {
  onConnected: OnBackendConnected;
  source: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [selected, setSelected] = useState<Option>("cloud");
  return (
    <div className="flex flex-col gap-4">
      <div
        role="tablist"
        aria-label={t(I18nKey.BACKEND$CHOOSER_TITLE)}
        className="border-border divide-border grid grid-cols-2 divide-x overflow-hidden rounded-lg border"
      >
        {OPTIONS.map(({ value, titleKey, descriptionKey, icon }) => (
          <BackendOptionTab
            key={value}
            value={value}
            selectedValue={selected}
            title={t(titleKey)}
            description={t(descriptionKey)}
            icon={icon}
            onSelect={setSelected}
            panelId={PANEL_ID}
            testId={`add-backend-option-${value}`}
          />
        ))}
      </div>
      <AnimatedPanelHeight>
        <div
          role="tabpanel"
          id={PANEL_ID}
          aria-labelledby={`add-backend-option-${selected}-tab`}
          className="py-1"
        >
          {selected === "cloud" ? (
            <CloudLoginColumn
              onConnected={onConnected}
              testIdRoot={TEST_ID_ROOT}
              analyticsSource={source}
              showBranding={false}
            />
          ) : (
            <AgentServerPanel onConnected={onConnected} />
          )}
        </div>
      </AnimatedPanelHeight>
    </div>
  );
}

function AgentServerPanel({ onConnected }: { onConnected: OnBackendConnected }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [location, setLocation] = useState<AgentServerLocation>("local");
  return (
    <div className="flex flex-col gap-4">
      <SegmentedToggle
        ariaLabel={t(I18nKey.BACKEND$AGENT_SERVER_LOCATION)}
        equalWidth
        value={location}
        onChange={setLocation}
        options={[
          {
            value: "local",
            label: t(I18nKey.BACKEND$KIND_LOCAL),
            icon: <Monitor aria-hidden className="size-3.5" />,
          },
          {
            value: "remote",
            label: t(I18nKey.BACKEND$KIND_REMOTE),
            icon: <Globe aria-hidden className="size-3.5" />,
          },
        ]}
      />
      <AgentServerGuidance key={location} location={location} />
      <ManualConnectionColumn
        onConnected={onConnected}
        testIdRoot={TEST_ID_ROOT}
        fixedKind="local"
        showKindSelector={false}
        requireApiKey={location === "remote"}
        submitLabel={t(I18nKey.BACKEND$CONNECT)}
        submittingLabel={t(I18nKey.ONBOARDING$BACKEND_STATUS_CHECKING)}
      />
    </div>
  );
}
