import "./prism-global.ts";
import * as Prism from "prismjs";

/** The highlighting kit, set up. Nothing else may load it first. */
export const { hooks, languages, tokenize } = Prism;
