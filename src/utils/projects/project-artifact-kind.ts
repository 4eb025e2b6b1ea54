/**
 * Decides from the extension of a file's name alone how the file is shown and which MIME type it
 * gets. The type follows from the kind, so the two can't disagree.
 */
export type ProjectArtifactKind = "text" | "image" | "pdf" | "other";

const TEXT_EXTENSIONS = new Set(
  "md markdown txt json csv log yml yaml toml diff patch ts tsx js py html css sh".split(" "),
);

const IMAGE_TYPES = new Map([
  ["png", "image/png"],
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
  ["gif", "image/gif"],
  ["webp", "image/webp"],
  ["avif", "image/avif"],
  ["bmp", "image/bmp"],
  ["svg", "image/svg+xml"],
]);

/**
 * What follows the last dot: "a.tar.GZ" gives "gz". A name without a dot gives an empty text,
 * which ends up as "other".
 */
const getExtension = (name: string) => /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? "";

/** How a project's file is shown. */
export function projectArtifactKind(name: string): ProjectArtifactKind {
  const extension = getExtension(name);
  if (TEXT_EXTENSIONS.has(extension)) return "text";
  if (IMAGE_TYPES.has(extension)) return "image";
  return extension === "pdf" ? "pdf" : "other";
}

export function projectArtifactMimeType(name: string): string {
  switch (projectArtifactKind(name)) {
    case "text":
      // Pages and scripts too: they are read here, never run.
      return "text/plain";
    case "pdf":
      return "application/pdf";
    default:
      // Images find their type here; "other" has no entry and falls back to plain bytes.
      return IMAGE_TYPES.get(getExtension(name)) ?? "application/octet-stream";
  }
}
