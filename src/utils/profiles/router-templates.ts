/*
 * Builds two ready-made router configs that share one model table and one frame for the prompt,
 * and differ in their name and their routing rules. RESULTS is turned into text once, when the
 * module loads, and goes into both configs as model_table. buildPrompt sets the rules into the
 * frame but leaves the placeholders in double braces as plain text. The rules are written by hand,
 * so a changed score or a renamed model in RESULTS doesn't reach them.
 */
import type { MetaProfileConfig } from "@velquin/agent-server-client";

type RouterTemplate = { name: string; config: MetaProfileConfig };

/**
 * The order counts: the pairs in a row of RESULTS are matched to these names by position. The type
 * doesn't limit their number, and a sixth pair would be labelled "undefined".
 */
const BENCHMARKS = ["swe-bench", "swt-bench", "swe-bench-multimodal", "commit0", "gaia"];

/** By benchmark: the solved share in percent, and the cost of a task in dollars. */
const RESULTS: [model: string, ...results: [score: number, cost: number][]][] = [
  ["gpt-5.4", [75.6, 0.63], [70.4, 0.47], [36.8, 1.45], [56.2, 4.04], [82.4, 0.61]],
  ["gpt-5.5", [78.2, 1.52], [83.4, 0.92], [38.2, 2.81], [43.8, 5.56], [86.1, 0.74]],
  ["minimax-m3", [76.4, 0.17], [81.1, 0.11], [36.8, 0.35], [25, 0.62], [66.7, 0.35]],
  ["claude-opus-4-6", [76.8, 0.77], [78.8, 0.43], [41.8, 2.37], [56.2, 7.69], [80, 0.44]],
  ["claude-opus-4-7", [81.6, 1.33], [80.8, 0.82], [48.5, 2.83], [56.2, 5.69], [81.2, 0.89]],
  ["claude-opus-4-8", [83.8, 0.75], [84.3, 0.73], [50, 1.81], [62.5, 7.83], [78.8, 1.17]],
  ["claude-fable-5", [95.8, 1.43], [91.9, 1.47], [70.6, 4.39], [62.5, 12.49], [84.2, 7.91]],
  ["kimi-k2.5", [68.8, 0.41], [61.9, 0.42], [32.8, 1.62], [18.8, 1.26], [63.6, 0.38]],
  ["kimi-k2.6", [74.6, 0.67], [70.4, 0.33], [41.2, 0.64], [25, 1.52], [74.5, 0.42]],
  ["deepseek-v3.2-reasoner", [71.6, 0.16], [53.6, 0.12], [27.9, 0.19], [25, 0.57], [50.3, 0.06]],
  ["claude-sonnet-4-5", [74.2, 1.19], [68.8, 0.98], [36.8, 1.89], [12.5, 3.23], [72.7, 0.87]],
];

/**
 * One list item for each model, beginning "- gpt-5.4: swe-bench: 75.60%/$0.63; swt-bench:
 * 70.40%/$0.47". collectRouterModelNames reads the first word after the dash and drops its colon,
 * so a model's name must not contain a space.
 */
export const ROUTER_MODEL_TABLE = RESULTS.map(([model, ...results]) => {
  const cells = results.map(
    ([score, cost], index) => `${BENCHMARKS[index]}: ${score.toFixed(2)}%/$${cost.toFixed(2)}`,
  );
  return `- ${model}: ${cells.join("; ")}`;
}).join("\n");

/**
 * The backslash after the backtick swallows the line break, so that the prompt doesn't begin with
 * an empty line. JavaScript fills in only the rules here; double braces mean nothing to it. Keep
 * the one around instance_text: without it canRoute refuses the config.
 */
const buildPrompt = (rules: string) => `\
You are the model router of an autonomous software agent. Read the task at the end and pick exactly one model for it. Never solve the task yourself.

${rules}

You may pick any model of the table below. Follow the rules all the same, unless the text of the task gives you a strong and specific reason not to. Each entry tells how many tasks of a benchmark the model solved, and what a task cost.

{{ model_table }}

Answer with valid JSON and nothing else:
{"model": "<exact model name>", "reason": "<short reason: category + difficulty tier + why this model>"}
Take the name of the model exactly from the table.

Task:
{{ instance_text }}`;

/**
 * These rules name models and must fit RESULTS. On commit0, claude-opus-4-8 and claude-fable-5
 * both solve 62.5%, for $7.83 against $12.49, which agrees with "never claude-fable-5" for
 * greenfield. On swe-bench-multimodal, claude-fable-5 reaches 70.6% and the next best 50%. Whoever
 * changes the numbers has to compare these lines again.
 */
const PRO_RULES = `\
Step 1. Put the task into one category:
- Bug fix: repairing code that exists (like SWE-bench).
- Test generation: writing or repairing tests (like SWT-bench).
- Visual: user interfaces, images, anything multimodal (like SWE-bench-multimodal, a hard slice).
- Greenfield: building something new from a specification (like Commit0, a hard slice).
- Research: answering questions and gathering information (like GAIA).

Step 2. Judge its difficulty: EASY, STANDARD, HARD or EXCEPTIONAL.

Step 3. Route it:
- Bug fix: EASY to minimax-m3. STANDARD to claude-opus-4-8, never higher. HARD and EXCEPTIONAL to claude-fable-5.
- Test generation: EASY and STANDARD to minimax-m3. HARD to claude-opus-4-8. Only EXCEPTIONAL to claude-fable-5.
- Visual: claude-fable-5. Only a clearly trivial task to kimi-k2.6.
- Greenfield: claude-opus-4-8, never claude-fable-5. Only a small, self-contained specification to gpt-5.4.
- Research: gpt-5.5. An easy, single lookup to gpt-5.4.

When in doubt:
- Pick a cheap model only when it is likely to solve the task.
- Pick no premium model where claude-opus-4-8 is likely to solve it.
- Of two models that are equally likely to solve it, pick the cheaper one.
- An ambiguous category counts as bug fix.
- An uncertain difficulty takes the higher tier on a hard slice, and elsewhere the tier that the text of the task supports best.`;

/**
 * Each family has a ladder that is climbed only on evidence. For tests it starts at MiniMax-M3,
 * which has the lowest cost on swt-bench, $0.11 for 81.1%. The table writes that name as
 * minimax-m3, and the prompt asks for the table's spelling in the answer.
 */
const FLASH_RULES = `\
Goal: the cheapest model that is likely to solve the task. Escalate only on evidence that cheaper models will fail, and then to the specialist of the task's family, not simply up by price. Premium routes stay a minority.

Find the family of the task and take the first step of its ladder that is enough:
1. Writing tests or reproducing a bug: MiniMax-M3. Rarely GPT-5.5 or claude-opus-4-8, only for genuinely hard testing.
2. Localised coding and issue fixes: MiniMax-M3. The size of the repository predicts nothing. Kimi-K2.6 for changes that are moderately involved but still localised; a single sign of difficulty means this tier. claude-opus-4-8 only with two or more concrete signs of difficulty.
3. Information, research and questions: Kimi-K2.6 for straightforward, single-hop questions. GPT-5.4 for several hops, exact numbers or dates, cross-references or research with many tools. GPT-5.5 when several of those come together. Never a premium coding model.
4. Visual and multimodal work (protected): Kimi-K2.6 where the visual part is incidental. claude-opus-4-8 for substantive visual reasoning. claude-fable-5 where visual behaviour is central, subtle or has many states.
5. Building a whole module or repository (protected): GPT-5.4 for a standard scope. claude-fable-5 for large or algorithmically dense builds. Never below GPT-5.4.

Avoid:
- escalating to a premium model on one vague signal;
- sending research to the flagships of coding;
- using claude-opus-4-8 as the workhorse for whole buildouts.`;

/**
 * With no classes, canRoute depends on the prompt. The classifier is also a model of the table, so
 * it adds no further LLM profile to those that the router needs.
 */
const buildTemplate = (name: string, rules: string): RouterTemplate => ({
  name,
  config: {
    classifier_model: "minimax-m3",
    classes: [],
    model_table: ROUTER_MODEL_TABLE,
    prompt_template: buildPrompt(rules),
  },
});

/** Weighs category and difficulty, and pays for what a task needs. */
export const ROUTER_PRO_TEMPLATE = buildTemplate("velquin-router-pro", PRO_RULES);

/** Begins with the cheapest model of a task's family. */
export const ROUTER_FLASH_TEMPLATE = buildTemplate("velquin-router-flash", FLASH_RULES);
