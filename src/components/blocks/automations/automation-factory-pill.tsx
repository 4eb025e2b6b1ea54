/*
 * Turns a factory's id into a pill with its name, found in the list that useFactories returns.
 */
import { Factory } from "lucide-react";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useFactories, useFactoriesSupport } from "#/hooks/factories/use-factories.ts";
import { cn } from "#/utils/cn.ts";
import { automationPillClassName } from "./automation-tag.tsx";

/** The group to which an automation belongs. */
export function AutomationFactoryPill({
  factoryId,
  className,
}: {
  factoryId: string;
  className?: string;
}) {
  const { isSupported } = useFactoriesSupport();
  const { data: factories } = useFactories({ enabled: isSupported, staleTime: 60_000 });
  // False without support, undefined while the list loads or when it has no such id. Each case
  // ends in null below, so a bare id is never shown.
  const factory = isSupported && factories?.find(({ id }) => id === factoryId);
  if (!factory) return null;
  return (
    <span data-testid="automation-factory-pill" className={cn(automationPillClassName, className)}>
      <Factory className="size-3 shrink-0" aria-hidden />
      <TruncatedText>{factory.name}</TruncatedText>
    </span>
  );
}
