/*
 * Shows the dialogs of the app, each behind a button that opens it. One wrapper holds the open
 * state and hands its dialog a close function, so the dialogs themselves do not know how they were
 * opened. A dialog is mounted only while it is open. The form goes one step further and opens a
 * second dialog above itself, to show how the two stack.
 */
import { type ReactNode, useState } from "react";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { EnumFilterDropdown } from "#/components/shared/menu/enum-filter-dropdown.tsx";
import { BaseModal } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { DeleteConfirmationModal } from "#/components/shared/modals/delete-confirmation-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { modalTitleLgClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { RowMenuExample } from "./menus.tsx";

export const title = "Dialogs";

/**
 * Draws the button and, once it is pressed, whatever children returns. Since the content is
 * unmounted on closing, its state is lost, and each opening starts afresh.
 */
function DialogExample({
  label,
  children,
}: {
  label: string;
  /**
   * A function and not a plain node, because the dialog needs a way to close itself and the state
   * for that lives in here. It is called only while the dialog is open.
   */
  children: (close: () => void) => ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Specimen label={label}>
      <BrandButton
        type="button"
        variant="secondary"
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
      >
        Open
      </BrandButton>
      {isOpen && children(() => setIsOpen(false))}
    </Specimen>
  );
}

/**
 * A form with fields, a dropdown, a filter and a row menu, so that menus can be tried inside a
 * dialog. Discard asks first, while Add, the close button and the backdrop use onClose directly.
 * Nothing that is typed gets sent anywhere.
 */
function FormDialog({ onClose }: { onClose: () => void }) {
  // Whether the question about discarding is open. It is drawn after the form's backdrop as a
  // sibling, not inside it, and the form stays mounted below. Cancel therefore only resets this
  // flag and leaves the fields as they were, while confirming calls onClose, which unmounts the
  // form and the question together.
  const [isLeaving, setIsLeaving] = useState(false);
  // The explicit union keeps the state from widening to string, so that the filter's value,
  // options and onChange agree on one type.
  const [kind, setKind] = useState<"local" | "cloud">("local");
  return (
    <>
      <ModalBackdrop aria-label="Add a backend" onClose={onClose}>
        <ModalBody width="md" className={cn("items-stretch", MODAL_MAX_WIDTH_VIEWPORT)}>
          <h2 className={modalTitleLgClassName}>Add a backend</h2>
          <SettingsInput label="Name" />
          <SettingsDropdownInput
            label="Region"
            items={[
              { key: "eu", label: "Europe" },
              { key: "us", label: "America" },
            ]}
          />
          <div className="flex items-center gap-4">
            <EnumFilterDropdown
              testId="kit-dialog-filter"
              ariaLabel="Kind"
              value={kind}
              onChange={setKind}
              options={["local", "cloud"]}
            />
            <RowMenuExample />
          </div>
          <div className="flex justify-end gap-2">
            <BrandButton type="button" variant="secondary" onClick={() => setIsLeaving(true)}>
              Discard
            </BrandButton>
            <BrandButton type="button" variant="primary" onClick={onClose}>
              Add
            </BrandButton>
          </div>
          <ModalCloseButton onClose={onClose} />
        </ModalBody>
      </ModalBackdrop>
      {isLeaving && (
        <ConfirmationModal
          text="Discard what you have typed?"
          confirmText="Discard"
          isDestructive
          onCancel={() => setIsLeaving(false)}
          onConfirm={onClose}
        />
      )}
    </>
  );
}

/**
 * Confirm and cancel both just close in the simpler examples, as there is nothing to carry out.
 * The deletion dialog has an isOpen prop of its own, which is fixed to true because DialogExample
 * already decides whether it is mounted. Its error is fixed as well, so it shows the failed state
 * from the start.
 */
export default function Dialogs() {
  return (
    <SpecimenGroup title="Each opens on a press">
      <DialogExample label="form, with a dialog above it">
        {(close) => <FormDialog onClose={close} />}
      </DialogExample>
      <DialogExample label="confirmation">
        {(close) => (
          <ConfirmationModal
            text="Remove the backend “Home” from this list?"
            onConfirm={close}
            onCancel={close}
          />
        )}
      </DialogExample>
      <DialogExample label="deletion that failed">
        {(close) => (
          <DeleteConfirmationModal
            automationName="Nightly tests"
            isOpen
            onConfirm={close}
            onCancel={close}
            error="The server did not answer. Try again."
          />
        )}
      </DialogExample>
      <DialogExample label="title, text and buttons">
        {(close) => (
          <ModalBackdrop aria-label="Update ready" onClose={close}>
            <BaseModal
              title="Update ready"
              description="Restart to use the new version. Running conversations go on."
              buttons={[
                { text: "Restart", onClick: close, className: "bg-primary text-on-accent" },
                { text: "Later", onClick: close, className: "bg-interactive-hover" },
              ]}
            />
          </ModalBackdrop>
        )}
      </DialogExample>
    </SpecimenGroup>
  );
}
