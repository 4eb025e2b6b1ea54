/*
 * Shows the setup guide's tours on one page, each behind a button, together with the parts that
 * they point at. A click hands the tour a navigation that only remembers paths, so the router
 * stays on this page while the tour runs. The marketplace and the automation cards answer to
 * clicks through local state, and saving in the automations' dialog reports a setup step. A single
 * popover is mounted for the whole page.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { InstallServerModal } from "#/components/blocks/mcp/install-dialog/install-server-modal.tsx";
import { McpMarketplaceSection } from "#/components/blocks/mcp/mcp-marketplace-section.tsx";
import {
  SETUP_STEP_TOURS,
  startSetupStepTour,
} from "#/components/features/setup-guide/setup-step-tours.ts";
import { runSetupTour } from "#/components/features/setup-guide/tour/run-setup-tour.ts";
import type { SetupTourNavigation } from "#/components/features/setup-guide/tour/setup-tour.ts";
import { SetupTourPopover } from "#/components/features/setup-guide/tour/setup-tour-popover.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { notifySuperAdminSetupStep } from "#/utils/setup-guide/setup-step-event.ts";

export const title = "Tours";

/** Everything that a tour looks for is on this page. */
function stayHere(): SetupTourNavigation {
  // Each call gets a path of its own, so one tour's moves don't show in the next. What navigate
  // was given comes back at once: after navigate("/mcp"), getCurrentPath answers "/mcp", though
  // the router has not moved.
  let path = "";
  return {
    navigate: (next) => (path = next),
    getCurrentPath: () => path,
  };
}

function ServerLibrary() {
  // The chosen entry is also the modal's open state. Null unmounts the modal, so the next choice
  // after a close starts with fresh state inside it.
  const [entry, setEntry] = useState<IntegrationCatalogEntry | null>(null);
  return (
    <>
      <McpMarketplaceSection onSelect={setEntry} />
      {entry && <InstallServerModal entry={entry} onClose={() => setEntry(null)} />}
    </>
  );
}

/** Carries the marks of the recommended automations, whose cards open a dialog. */
function AutomationCatalogue() {
  // One flag serves both cards: they open the same dialog, and which one was clicked isn't kept.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div
      data-testid="recommended-automations-section"
      className="border-border flex gap-3 rounded-lg border p-4"
    >
      {["github", "calendar"].map((name) => (
        <BrandButton
          key={name}
          type="button"
          variant="secondary"
          testId={`recommended-automation-card-${name}`}
          onClick={() => setIsOpen(true)}
        >
          {name}
        </BrandButton>
      ))}
      {isOpen && (
        <ModalBackdrop aria-label="Connect" onClose={() => setIsOpen(false)}>
          <ModalBody testID="setup-dialog" className="items-stretch">
            <SettingsInput label="Token" />
            <BrandButton
              type="button"
              variant="primary"
              onClick={() => {
                setIsOpen(false);
                // The typed token is not read; the click alone reports the step.
                notifySuperAdminSetupStep("first-automation");
              }}
            >
              Save
            </BrandButton>
          </ModalBody>
        </ModalBackdrop>
      )}
    </div>
  );
}

/**
 * Each name becomes one stop, in this order, found by its test id: "github" looks for
 * mcp-marketplace-card-github. The marketplace below has to show both cards for the stops to have
 * something to point at.
 */
const PLAIN_TOUR = {
  stops: ["github", "gitlab"].map((name) => ({
    anchor: `[data-testid="mcp-marketplace-card-${name}"]`,
    title: `This is ${name}`,
    body: "Nothing has to be done here.",
  })),
};

export default function Tours() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The plain tour is run directly, so its button texts are handed over here; the step tours get t
  // instead.
  const labels = { next: "Next", previous: "Back", done: "Done" };
  return (
    <SpecimenGroup title="Of the setup guide">
      <SetupTourPopover />
      {Object.keys(SETUP_STEP_TOURS).map((stepId) => (
        <Specimen key={stepId} label={stepId}>
          <BrandButton
            type="button"
            variant="secondary"
            onClick={() => startSetupStepTour(stepId, stayHere(), t)}
          >
            Start
          </BrandButton>
        </Specimen>
      ))}
      <Specimen label="Stops that wait for nothing">
        <BrandButton
          type="button"
          variant="secondary"
          onClick={() => void runSetupTour(PLAIN_TOUR, stayHere(), labels)}
        >
          Start
        </BrandButton>
      </Specimen>
      <Specimen label="Servers" className="w-full">
        <ServerLibrary />
      </Specimen>
      <Specimen label="Automations">
        <AutomationCatalogue />
      </Specimen>
    </SpecimenGroup>
  );
}
