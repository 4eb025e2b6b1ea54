/**
 * Has agents work for 200 steps, each of them with the models of two providers, and checks that no
 * endpoint refuses a request, that what was said once is read from its cache, and what it costs. With
 * Google's models alone, or with a program that plays the endpoints of the other providers, prints its
 * address and tells at /totals what it was asked:
 * node --import tsx bench/many-steps.ts [program]
 */
import { takeManySteps } from "./take-many-steps.ts";

const GOOGLE = ["gemini/gemini-3.1-pro-preview", "gemini/gemini-3-flash-preview"];
const OTHERS = ["deepseek/deepseek-v4-flash", "anthropic/claude-opus-4-8", "openai/gpt-5.6-sol"];

const [program] = process.argv.slice(2);
const models = program ? [...OTHERS, ...GOOGLE] : GOOGLE;
const runs = models.map(async (first, index) => {
  const second = models[(index + 1) % models.length] ?? first;
  const { faults, figures } = await takeManySteps({
    steps: 200,
    models: [first, second],
    program,
  });
  return { name: `${first}, ${second}`, faults, figures };
});
const results = await Promise.all(runs);
console.table(Object.fromEntries(results.map(({ name, figures }) => [name, figures])));
for (const { name, faults } of results) {
  for (const fault of faults) console.log(`${name}: ${fault}`);
}
process.exitCode = results.some(({ faults }) => faults.length > 0) ? 1 : 0;
