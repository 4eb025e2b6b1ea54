const LANGUAGES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    javascript: ["js", "jsx"],
    typescript: ["ts", "tsx"],
    python: ["py"],
    html: ["html"],
    css: ["css"],
    json: ["json"],
    markdown: ["md"],
    yaml: ["yml", "yaml"],
    bash: ["sh", "bash"],
    dockerfile: ["dockerfile"],
    rust: ["rs"],
    go: ["go"],
    java: ["java"],
    cpp: ["cpp", "cc", "cxx"],
    c: ["c"],
    ruby: ["rb"],
    php: ["php"],
    sql: ["sql"],
  }).flatMap(([language, extensions]) => extensions.map((extension) => [extension, language])),
);

/** The highlighter's name for the language of a file. */
export function getLanguageFromPath(path: string): string {
  const name = path.split(/[/\\]/).at(-1) ?? "";
  // A name without a dot is its own extension: "Dockerfile".
  const extension = name.split(".").at(-1) ?? "";
  return LANGUAGES.get(extension.toLowerCase()) ?? "text";
}
