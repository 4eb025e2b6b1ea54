/** Shows the rest of what stands above it. */
export function MoreButton({
  isExpanded,
  onToggle,
  children,
}: {
  isExpanded: boolean;
  onToggle: () => void;
  children: string;
}) {
  return (
    <button
      type="button"
      aria-expanded={isExpanded}
      onClick={onToggle}
      className="text-muted hover:text-contrast mt-1 cursor-pointer self-start text-xs underline"
    >
      {children}
    </button>
  );
}
