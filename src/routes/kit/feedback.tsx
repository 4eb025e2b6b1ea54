/*
 * Shows what the app uses to report something: badges, notices, toasts, tooltips, spinners and the
 * text styles. Nearly everything is drawn at once from fixed texts; toasts appear only on a press,
 * and tooltips belong to the element they wrap. Lists of tones, toasts and placements are mapped
 * to specimens, so an added entry gets its own without further markup. No state is kept here.
 */
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { BrandBadge } from "#/components/shared/badge.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { Typography } from "#/ui/typography.tsx";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import {
  statusToneBadgeClassName,
  statusToneBannerClassName,
} from "#/utils/classes/status-tone-classes.ts";
import {
  displayErrorToast,
  displaySuccessToast,
  displaySuccessToastWithLink,
  displayWarningToast,
} from "#/utils/toasts.tsx";
import { cn } from "#/utils/cn.ts";

export const title = "Feedback";

/**
 * Each tone is used to look up a class in both statusToneBadgeClassName and
 * statusToneBannerClassName, so an entry must exist as a key in both. The const assertion keeps
 * the literal types that this lookup needs.
 */
const TONES = ["success", "warning", "danger", "info"] as const;
/**
 * Each label maps to a function, so a toast is raised by a press and not while the module loads.
 * The functions go to onClick as they are and ignore the click event. The one with a link also
 * passes a callback, which raises a second toast to make its effect visible.
 */
const TOASTS = {
  // The short error stands beside one that strains the layout: a line break, then a path in which
  // a folder name of 24 characters, slash included, is repeated four times. That makes 96
  // characters without a space, so it shows how a toast copes with text that offers few places to
  // wrap.
  error: () => displayErrorToast("The disk is full."),
  "error of several lines": () =>
    displayErrorToast(
      `The settings could not be saved:\n/home/user/${"a-very-long-folder-name/".repeat(4)}settings.json cannot be written.`,
    ),
  success: () => displaySuccessToast("The settings are saved."),
  "success with a link": () =>
    displaySuccessToastWithLink("The conversation was branched.", "Open", "/kit", () =>
      displaySuccessToast("Opened."),
    ),
  warning: () => displayWarningToast("The key is saved, but this backend cannot use it yet."),
};
/**
 * The sides on which a tooltip can be placed. The const assertion lets each string pass as a
 * placement, and each is also its specimen's label and key.
 */
const PLACEMENTS = ["top", "right", "bottom", "left"] as const;

/**
 * Badges and notices use the same tones but different class maps, so a tone can be compared in
 * both forms. The text of the error notice is a string expression because it holds a line break,
 * which JSX text would fold into a space. The last tooltip wraps plain text instead of a button
 * and leaves out placement and arrow, which shows the defaults; likewise the large spinner is the
 * one without a size.
 */
export default function Feedback() {
  return (
    <>
      <SpecimenGroup title="Badges">
        <Specimen label="accent">
          <BrandBadge className="px-2">Recommended</BrandBadge>
        </Specimen>
        <Specimen label="count">
          <h4 className="text-contrast text-sm">
            Active
            <StatusBadge count={12} />
          </h4>
        </Specimen>
        <Specimen label="pill of a card">
          <span className={extensionModuleCardPillClassName}>3 tools</span>
        </Specimen>
        {TONES.map((tone) => (
          <Specimen key={tone} label={tone}>
            <span
              className={cn("rounded-full px-2 py-0.5 text-xs", statusToneBadgeClassName[tone])}
            >
              Finished
            </span>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Notices">
        {TONES.map((tone) => (
          <Specimen key={tone} label={tone} className="w-64">
            <p className={cn("w-full rounded-md p-3 text-sm", statusToneBannerClassName[tone])}>
              The sandbox sleeps in 5 minutes.
            </p>
          </Specimen>
        ))}
        <Specimen label="error of several lines" className="w-80">
          <ErrorAlert className="w-full">
            {"The sign-in failed.\nThe server answered 403: the token has expired."}
          </ErrorAlert>
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Toasts">
        {Object.entries(TOASTS).map(([label, show]) => (
          <Specimen key={label} label={label}>
            <BrandButton type="button" variant="secondary" onClick={show}>
              Show
            </BrandButton>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Tooltips">
        {PLACEMENTS.map((placement) => (
          <Specimen key={placement} label={placement}>
            <StyledTooltip placement={placement} content="Runs the tests" showArrow>
              <BrandButton type="button" variant="secondary">
                Test
              </BrandButton>
            </StyledTooltip>
          </Specimen>
        ))}
        <Specimen label="on plain text">
          <StyledTooltip content="24 December, 18:00">2 days ago</StyledTooltip>
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Waiting">
        <Specimen label="small">
          <LoadingSpinner size="small" />
        </Specimen>
        <Specimen label="large">
          <LoadingSpinner />
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Text">
        <Specimen label="H1">
          <Typography.H1>Automations</Typography.H1>
        </Specimen>
        <Specimen label="H2">
          <Typography.H2>Recent runs</Typography.H2>
        </Specimen>
        <Specimen label="H3">
          <Typography.H3>Triggers</Typography.H3>
        </Specimen>
        <Specimen label="Text">
          <Typography.Text>Runs every morning</Typography.Text>
        </Specimen>
        <Specimen label="Paragraph">
          <Typography.Paragraph>The agent writes a summary.</Typography.Paragraph>
        </Specimen>
        <Specimen label="CodeBlock">
          <Typography.CodeBlock>npm test</Typography.CodeBlock>
        </Specimen>
        <Specimen label="help" className="w-72">
          <HelpLink
            size="settings"
            linkColor="white"
            text="You find your key in the"
            linkText="account settings"
            href="https://example.com"
            suffix="."
          />
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
