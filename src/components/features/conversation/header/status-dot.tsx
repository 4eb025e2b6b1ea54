/** One colour is white: the line keeps it visible on a light page. */
export function StatusDot({ color }: { color: string }) {
  return (
    <span
      aria-hidden
      style={{ backgroundColor: color }}
      className="outline-border size-2 shrink-0 rounded-full outline-1 forced-color-adjust-none"
    />
  );
}
