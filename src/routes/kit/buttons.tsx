/*
 * Shows the shared buttons, toggles, pills and tabs in labelled groups, so that their states can
 * be compared side by side. Most specimens are static: they get fixed props, and where a handler
 * is given it does nothing. The ones that must react to a press are small components that hold
 * their own state, so a press redraws that example and not the whole page. The button variants
 * come from one list that is drawn twice, first enabled and then disabled.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import {
  CirclePlusBadge,
  CirclePlusCheckToggle,
} from "#/components/shared/buttons/circle-plus-check-toggle.tsx";
import { CopyToClipboardButton } from "#/components/shared/buttons/copy-to-clipboard-button.tsx";
import { EllipsisButton } from "#/components/shared/buttons/ellipsis-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import {
  formControlMutedIconButtonClassName,
  formControlMutedPillClassName,
} from "#/utils/classes/form-control-classes.ts";
import { pillToggleClassName } from "#/utils/classes/pill-toggle-classes.ts";
import { cn } from "#/utils/cn.ts";

export const title = "Buttons";

/**
 * The const assertion keeps the entries as literal types, so that each can be passed on as a
 * variant instead of a plain string. Both action groups map over this list, so a new entry shows
 * up enabled and disabled at once. An entry is also the React key and the label, so it may occur
 * only once.
 */
const VARIANTS = ["primary", "secondary", "tertiary", "danger", "ghost-danger"] as const;

/**
 * The hook is bound to one fixed text and returns both the flag and the handler. The button keeps
 * no state of its own here: isCopied picks its mode, so the look changes when the hook says so and
 * not on the press itself.
 */
function CopyExample() {
  const { isCopied, copy } = useCopyToClipboard("npm test");
  return <CopyToClipboardButton mode={isCopied ? "copied" : "copy"} onClick={copy} />;
}

/**
 * The initial value is read on the first render only; a later change of that prop would not move
 * the toggle. After that the state belongs to this component, and onToggle writes the value it
 * receives straight into it. With isDisabled left out, undefined is passed on.
 */
function ToggleExample({ isDisabled, initial }: { isDisabled?: boolean; initial: boolean }) {
  const [isSelected, setIsSelected] = useState(initial);
  return (
    <CirclePlusCheckToggle
      isSelected={isSelected}
      onToggle={setIsSelected}
      isDisabled={isDisabled}
    />
  );
}

/**
 * One boolean drives both pills, so exactly one is pressed at any time. It starts as [true,
 * false]; a press on either pill flips it to [false, true], and that includes a press on the pill
 * that is already active. The index can serve as key because there are two entries in a fixed
 * order, whereas the boolean as key would swap the buttons at each press.
 */
function PillExample() {
  const [isActive, setIsActive] = useState(true);
  return (
    <>
      {[isActive, !isActive].map((active, index) => (
        <button
          key={index}
          type="button"
          aria-pressed={active}
          onClick={() => setIsActive(!isActive)}
          className={pillToggleClassName(active)}
        >
          {index === 0 ? "GitHub" : "On a schedule"}
        </button>
      ))}
    </>
  );
}

/**
 * The name of a tab is its key, its text and the value held in state, so the names must differ.
 * "Prompt" is active at first and has to match an entry of the list, or no tab would be active.
 * "Skills" is there to show the disabled look.
 */
function TabExample() {
  const [active, setActive] = useState("Prompt");
  return (
    <TabList aria-label="Parts of the message" className="flex">
      {["Prompt", "Tools", "Skills"].map((name) => (
        <TabButton
          key={name}
          isActive={name === active}
          disabled={name === "Skills"}
          onClick={() => setActive(name)}
        >
          {name}
        </TabButton>
      ))}
    </TabList>
  );
}

export default function Buttons() {
  return (
    <>
      <SpecimenGroup title="Actions">
        {VARIANTS.map((variant) => (
          <Specimen key={variant} label={variant}>
            <BrandButton type="button" variant={variant}>
              Save changes
            </BrandButton>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Actions, disabled">
        {VARIANTS.map((variant) => (
          <Specimen key={variant} label={variant}>
            <BrandButton type="button" variant={variant} isDisabled>
              Save changes
            </BrandButton>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Actions with more">
        <Specimen label="with an icon">
          <BrandButton
            type="button"
            variant="primary"
            startContent={<Plus className="size-4" aria-hidden />}
          >
            New automation
          </BrandButton>
        </Specimen>
        <Specimen label="busy">
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled
            aria-busy
            startContent={
              <LoadingSpinner size="small" className="size-4" outerClassName="size-4" />
            }
          >
            Saving...
          </BrandButton>
        </Specimen>
        <Specimen label="back">
          <BackNavButton onClick={() => {}}>Automations</BackNavButton>
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Small buttons">
        <Specimen label="menu of a row">
          <EllipsisButton ariaLabel="More actions" onClick={() => {}} />
        </Specimen>
        <Specimen label="copy">
          <CopyExample />
        </Specimen>
        <Specimen label="icon">
          <button
            type="button"
            aria-label="Add"
            className={cn(formControlMutedIconButtonClassName, "size-8")}
          >
            <Plus className="size-4" aria-hidden />
          </button>
        </Specimen>
        <Specimen label="pill">
          <button type="button" className={formControlMutedPillClassName}>
            main
          </button>
        </Specimen>
        <Specimen label="adds something">
          <CirclePlusBadge />
        </Specimen>
        <Specimen label="off">
          <ToggleExample initial={false} />
        </Specimen>
        <Specimen label="on">
          <ToggleExample initial />
        </Specimen>
        <Specimen label="disabled">
          <ToggleExample initial isDisabled />
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Toggled pills and tabs">
        <PillExample />
        <TabExample />
      </SpecimenGroup>
    </>
  );
}
