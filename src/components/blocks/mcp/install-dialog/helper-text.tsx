import { isWebAddress } from "#/utils/data/is-web-address.ts";

const LINK = /\[([^\]]+)\]\(([^)]+)\)/g;

/** A text of the catalogue with its Markdown links. Those that lead to no website lead nowhere. */
export function HelperText({ text, id }: { text: string; id?: string }) {
  // The pattern's two groups stand in every gap between the plain parts.
  const parts = text.split(LINK);
  return (
    <p id={id} className="text-muted text-xs wrap-anywhere">
      {parts.map((part, index) => {
        if (index % 3 === 0) return part;
        if (index % 3 === 2) return null;
        const address = parts[index + 1];
        return (
          <a
            key={index}
            href={isWebAddress(address) ? address : "#"}
            target="_blank"
            rel="noreferrer noopener"
            className="underline underline-offset-2"
          >
            {part}
          </a>
        );
      })}
    </p>
  );
}
