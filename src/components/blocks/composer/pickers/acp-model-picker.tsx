/*
 * Shows the model of an ACP agent on a button that opens its menu, or nothing while there is no
 * model to display.
 */
import { AcpModelMenuItems } from "./acp-model-menu-items.tsx";
import { PickerPopover } from "./picker-popover.tsx";
import type { AcpModelPickerState } from "./use-acp-model-picker.ts";

const MAX_LENGTH = 22;

export function AcpModelPicker({ picker }: { picker: AcpModelPickerState }) {
  if (!picker.displayModel) return null;
  return (
    <PickerPopover text={picker.displayModel} maxLength={MAX_LENGTH}>
      {(onClose) => <AcpModelMenuItems picker={picker} onClose={onClose} />}
    </PickerPopover>
  );
}
