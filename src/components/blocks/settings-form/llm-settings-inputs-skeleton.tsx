/*
 * Lays out a fixed column of switch, input and text placeholders, with no props or state, so its
 * shape doesn't depend on any schema.
 */
import { InputSkeleton, SwitchSkeleton } from "#/components/shared/inputs/input-skeletons.tsx";

/** Stands where a settings form will be. */
export function LlmSettingsInputsSkeleton() {
  return (
    <div data-testid="app-settings-skeleton" className="flex flex-col gap-6 py-4">
      <SwitchSkeleton />
      <InputSkeleton />
      <InputSkeleton />
      <InputSkeleton />
      <div className="skeleton h-4 w-3/5" />
      <SwitchSkeleton />
      <SwitchSkeleton />
      <InputSkeleton />
    </div>
  );
}
