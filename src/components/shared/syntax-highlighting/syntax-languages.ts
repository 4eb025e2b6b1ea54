/*
 * Loads the grammars and finds one by its name. The import of prism.ts must come first, as it sets
 * up the global kit in which each grammar then registers itself while it loads. A grammar that
 * extends another needs that one loaded before it, so the imports cannot be sorted freely. The
 * aliases join the same table afterwards, and findGrammar looks there for both kinds of names.
 */
import type { Grammar } from "prismjs";
import { languages } from "./prism.ts";
// The first four are what others build on.
import "prismjs/components/prism-c";
import "prismjs/components/prism-typescript";
import "prismjs/components/prism-jsx";
import "prismjs/components/prism-markup-templating";
import "prismjs/components/prism-bash";
import "prismjs/components/prism-batch";
import "prismjs/components/prism-clojure";
import "prismjs/components/prism-cpp";
import "prismjs/components/prism-csharp";
import "prismjs/components/prism-dart";
import "prismjs/components/prism-diff";
import "prismjs/components/prism-docker";
import "prismjs/components/prism-elixir";
import "prismjs/components/prism-erlang";
import "prismjs/components/prism-fsharp";
import "prismjs/components/prism-go";
import "prismjs/components/prism-graphql";
import "prismjs/components/prism-groovy";
import "prismjs/components/prism-haskell";
import "prismjs/components/prism-hcl";
import "prismjs/components/prism-http";
import "prismjs/components/prism-ini";
import "prismjs/components/prism-java";
import "prismjs/components/prism-json";
import "prismjs/components/prism-json5";
import "prismjs/components/prism-julia";
import "prismjs/components/prism-kotlin";
import "prismjs/components/prism-less";
import "prismjs/components/prism-lua";
import "prismjs/components/prism-makefile";
import "prismjs/components/prism-markdown";
import "prismjs/components/prism-matlab";
import "prismjs/components/prism-nginx";
import "prismjs/components/prism-nix";
import "prismjs/components/prism-objectivec";
import "prismjs/components/prism-ocaml";
import "prismjs/components/prism-perl";
import "prismjs/components/prism-php";
import "prismjs/components/prism-powershell";
import "prismjs/components/prism-properties";
import "prismjs/components/prism-protobuf";
import "prismjs/components/prism-python";
import "prismjs/components/prism-r";
import "prismjs/components/prism-regex";
import "prismjs/components/prism-ruby";
import "prismjs/components/prism-rust";
import "prismjs/components/prism-sass";
import "prismjs/components/prism-scala";
import "prismjs/components/prism-scss";
import "prismjs/components/prism-shell-session";
import "prismjs/components/prism-solidity";
import "prismjs/components/prism-sql";
import "prismjs/components/prism-swift";
import "prismjs/components/prism-toml";
import "prismjs/components/prism-tsx";
import "prismjs/components/prism-yaml";

/** Names under which people also look for a grammar, besides those that it has by itself. */
const ALIASES: Readonly<Record<string, string[]>> = {
  cpp: ["c++", "cxx", "cc"],
  elixir: ["ex", "exs"],
  erlang: ["erl"],
  fsharp: ["fs", "fsx"],
  hcl: ["terraform", "tf"],
  haskell: ["hs"],
  julia: ["jl"],
  ocaml: ["ml", "mli"],
  powershell: ["ps", "ps1"],
  rust: ["rs"],
  "shell-session": ["console"],
};

// Runs after all the imports, when the grammars are in place. An alias shares the grammar's
// object: "tf" and "hcl" give the same one. Were a name missing from the table, its aliases would
// get an empty grammar, which leaves the text in one plain piece.
for (const [name, aliases] of Object.entries(ALIASES)) {
  for (const alias of aliases) languages[alias] = languages[name] ?? {};
}

/**
 * The name must match exactly, capitals included: "c++" is found, "C++" is not and gives null.
 */
export function findGrammar(language: string): Grammar | null {
  // Only the table's own entries count, or "constructor" would bring up what every object
  // inherits.
  const grammar = Object.hasOwn(languages, language) ? languages[language] : null;
  // The kit keeps some functions of its own among the grammars.
  return typeof grammar === "object" ? grammar : null;
}
