const LINK = /\[([^\]]+)\]\((https?:\/\/[^)]+)\)/gi;

/** A text of the catalogue with its Markdown links. Where one leads to no website, it stays as written. */
export function HelperText({ text, id }: { text: string; id?: string }) {
  // The pattern's two groups stand in every gap between the plain parts.
  const parts = text.split(LINK);
  return (
    <p id={id} className="text-muted text-xs wrap-anywhere">
      {parts.map((part, index) => {
        if (index % 3 === 0) return part;
        if (index % 3 === 2) return null;
        return (
          <a
            key={index}
            href={parts[index + 1]}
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
