/*
 * Offers the ways to connect a backend as tabs and shows the panel of the selected one. The
 * selection is local state that starts at the cloud, and only the matching panel is mounted, so
 * the agent server panel starts at "local" again each time it comes back. The cloud and agent
 * server panels are given onConnected for a finished connection. The providers panel gets
 * providerChoice instead, through which the parent decides what follows.
 */
import { CloudCog, Globe, Monitor, Server } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SvgVelquinLogoWhite } from "#/assets/branding/velquin-logo-white.tsx";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { SegmentedToggle } from "#/components/shared/inputs/segmented-toggle.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AgentServerGuidance, type AgentServerLocation } from "./agent-server-guidance.tsx";
import { BackendOptionTab } from "./backend-option-tab.tsx";
import { CloudLoginColumn } from "./cloud-login-column.tsx";
import { ManualConnectionColumn } from "./manual-connection-column.tsx";
import type { OnBackendConnected } from "./on-backend-connected.ts";
import { type ProviderChoice, ProvidersPanel } from "./providers-panel.tsx";

const TEST_ID_ROOT = "add-backend";
/**
 * A single id serves whichever panel is showing, since no more than one exists at a time. It is
 * handed to each tab.
 */
const PANEL_ID = "add-backend-selected-panel";

/**
 * The const assertion keeps the values as literals, from which Option is derived. A new entry also
 * needs its own branch in the tabpanel below, or its tab would open an empty panel.
 */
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
  {
    value: "providers",
    titleKey: I18nKey.BACKEND$PROVIDERS_TITLE,
    descriptionKey: I18nKey.BACKEND$PROVIDERS_OPTION_DESCRIPTION,
    icon: <CloudCog className="size-4" />,
  },
] as const;

type Option = (typeof OPTIONS)[number]["value"];

/** What a user picks from who has more than one way to connect. */
export function AddBackendChooser({
  onConnected,
  providerChoice,
  source,
}: {
  onConnected: OnBackendConnected;
  providerChoice: ProviderChoice;
  /**
   * Goes to the cloud panel alone here, as its analyticsSource.
   */
  source: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [selected, setSelected] = useState<Option>("cloud");
  // The providers tab is there only if getDravBridge gives something other than null. Without a
  // bridge, cloud and agent-server remain, as they pass the first half of the test.
  const options = OPTIONS.filter(({ value }) => value !== "providers" || getDravBridge() !== null);
  // The tabpanel is labelled by an id such as "add-backend-option-cloud-tab", which is the tab's
  // test id with "-tab" after it. That id isn't set here, so this has to agree with what
  // BackendOptionTab renders.
  return (
    <div className="flex flex-col gap-4">
      <TabList
        aria-label={t(I18nKey.BACKEND$CHOOSER_TITLE)}
        className="border-border divide-border grid auto-cols-fr grid-flow-col divide-x overflow-hidden rounded-lg border"
      >
        {options.map(({ value, titleKey, descriptionKey, icon }) => (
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
      </TabList>
      <div role="tabpanel" id={PANEL_ID} aria-labelledby={`add-backend-option-${selected}-tab`}>
        {selected === "cloud" && (
          <CloudLoginColumn
            onConnected={onConnected}
            testIdRoot={TEST_ID_ROOT}
            analyticsSource={source}
            showBranding={false}
          />
        )}
        {selected === "agent-server" && <AgentServerPanel onConnected={onConnected} />}
        {selected === "providers" && <ProvidersPanel {...providerChoice} />}
      </div>
    </div>
  );
}

/**
 * Here local and remote tell where the server runs, not the kind of backend: fixedKind is "local"
 * for both. The location changes the guidance and whether an API key is required.
 */
function AgentServerPanel({ onConnected }: { onConnected: OnBackendConnected }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [location, setLocation] = useState<AgentServerLocation>("local");
  // The key on the guidance mounts it anew when the location changes, so an opened box is closed
  // again. The form below has no key and keeps its state through the switch.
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
