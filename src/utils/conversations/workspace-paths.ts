/** Where an agent server works unless it is told otherwise. */
const DEFAULT_WORKSPACE_ROOT = "/workspace/project";

const FILE_EXTENSIONS = new Set(
  (
    "md txt ts tsx js jsx mjs cjs py json html htm css scss yaml yml toml rs go java kt swift " +
    "c cc cpp h hpp sh bash zsh sql xml svg pdf env rb php vue svelte lock ini cfg " +
    "doc docx xls xlsx ppt pptx odt rtf"
  ).split(" "),
);

const MEDIA_TYPE = /^(application|audio|image|text|video|font|multipart|message|model)\/[\w.+-]+$/i;
const VERSION_NUMBER = /^v?\d+(\.\d+){1,3}([-+][\w.]+)?$/i;

const withForwardSlashes = (path: string) => path.trim().replaceAll("\\", "/");
/** Such as ":12" and ":12-20". */
const withoutLines = (path: string) => path.replace(/:\d+(-\d+)?$/, "");
const withoutDot = (path: string) => path.replace(/^\.\//, "");

function normalizeRoot(directory: string): string {
  const root = withForwardSlashes(directory).replace(/\/+$/, "");
  return root === "" || /^(\/|[a-z]:(\/|$))/i.test(root) ? root : `/${root}`;
}

/** Each conversation has a directory of its own below "/workspace". */
export function stripWorkspacePrefix(path: string): string {
  return path.replace(/^\/workspace\/[^/]+\//, "");
}

/** The empty text for the workspace itself. */
export function toWorkspaceRelativePath(path: string, workingDir?: string | null): string {
  const file = withoutLines(withForwardSlashes(path));
  for (const root of [workingDir ?? "", DEFAULT_WORKSPACE_ROOT].map(normalizeRoot)) {
    if (root === "") continue;
    if (file === root) return "";
    if (file.startsWith(`${root}/`)) return file.slice(root.length + 1);
  }
  return withoutDot(file.startsWith("/") ? stripWorkspacePrefix(file) : file);
}

/** Whether a word in the agent's text names a file. */
export function looksLikeFilePath(token: string): boolean {
  const word = token.trim();
  if (word === "" || /\s/.test(word) || /^https?:\/\//i.test(word)) return false;
  const path = withoutLines(withoutDot(withForwardSlashes(word)));
  if (MEDIA_TYPE.test(path) || VERSION_NUMBER.test(path)) return false;
  const name = path.slice(path.lastIndexOf("/") + 1);
  const extension = /\.([^.]+)$/.exec(name)?.[1];
  return extension !== undefined && FILE_EXTENSIONS.has(extension.toLowerCase());
}

export const isMarkdownPath = (path: string) => /\.(md|markdown|mdx)$/i.test(path);

/** The last name of a path of any system: empty for a root or a bare drive. */
export function getPathBasename(path: string): string {
  const trimmed = path.trim().replace(/[/\\]+$/, "");
  if (/^[a-z]:$/i.test(trimmed)) return "";
  return trimmed.slice(Math.max(trimmed.lastIndexOf("/"), trimmed.lastIndexOf("\\")) + 1);
}
