/*
 * Finds a file's language by its path or, failing that, its MIME type. The tables are written by
 * language, and invert turns them into lookups once, when the module loads. The first hit wins.
 */
import { getOwn } from "#/utils/data/get-own.ts";

/** The highlighter's names, each with the names of files that it is for. */
const LANGUAGES_BY_FILE_NAME = invert({
  docker: "dockerfile",
  makefile: "makefile gnumakefile",
  bash: ".bashrc .zshrc .profile .env .gitignore .dockerignore",
});

/**
 * Extensions stand here in lower case and without the dot, as the lookup asks for them.
 */
const LANGUAGES_BY_EXTENSION = invert({
  javascript: "js mjs cjs",
  jsx: "jsx",
  typescript: "ts",
  tsx: "tsx",
  python: "py pyi pyw",
  markup: "html htm svg xml",
  css: "css",
  scss: "scss",
  sass: "sass",
  less: "less",
  json: "json",
  json5: "json5",
  yaml: "yaml yml",
  toml: "toml",
  ini: "ini cfg conf",
  properties: "properties",
  bash: "env sh bash zsh fish",
  markdown: "md markdown mdx",
  batch: "bat cmd",
  powershell: "ps1 ps",
  c: "c h",
  cpp: "cpp cc cxx hpp hh",
  csharp: "cs",
  java: "java",
  kotlin: "kt kts",
  scala: "scala",
  rust: "rs",
  go: "go",
  ruby: "rb",
  php: "php",
  swift: "swift",
  objectivec: "m mm",
  haskell: "hs",
  elixir: "ex exs",
  erlang: "erl",
  fsharp: "fs fsx",
  ocaml: "ml mli",
  clojure: "clj cljs cljc",
  lua: "lua",
  perl: "pl pm",
  r: "r",
  julia: "jl",
  dart: "dart",
  groovy: "groovy gradle",
  hcl: "tf hcl",
  docker: "dockerfile",
  sql: "sql",
  graphql: "graphql gql",
  protobuf: "proto",
  diff: "diff patch",
  nix: "nix",
  solidity: "sol",
});

const LANGUAGES_BY_MIME_TYPE = invert({
  markup: "text/html",
  css: "text/css",
  json: "application/json",
  markdown: "text/markdown",
  javascript: "application/javascript text/javascript",
  yaml: "application/x-yaml text/yaml",
});

/**
 * Turns { yaml: "yaml yml" } into { yaml: "yaml", yml: "yaml" }. Names need exactly one space
 * between them, and one listed twice goes to the later language. The constants above call this
 * before its definition, which works only for a hoisted function declaration.
 */
function invert(table: Readonly<Record<string, string>>): Readonly<Record<string, string>> {
  return Object.fromEntries(
    Object.entries(table).flatMap(([language, names]) =>
      names.split(" ").map((name) => [name, language]),
    ),
  );
}

/** The highlighter's name for the language of a file. The MIME type counts where the name tells none. */
export function detectSourceLanguage(path: string, mimeType?: string): string | undefined {
  // Without any separator both searches give -1, and the slice starts at 0 with the whole path.
  const name = path
    .slice(Math.max(path.lastIndexOf("/"), path.lastIndexOf("\\")) + 1)
    .toLowerCase();
  // A dot at 0 starts a hidden file's name and no extension, so ".py" has none, while
  // ".bashrc.bak" has "bak".
  const dot = name.lastIndexOf(".");
  return (
    getOwn(LANGUAGES_BY_FILE_NAME, name) ??
    (dot > 0 ? getOwn(LANGUAGES_BY_EXTENSION, name.slice(dot + 1)) : undefined) ??
    getOwn(LANGUAGES_BY_MIME_TYPE, mimeType)
  );
}
