/*
 * Brings the generated files up to date, then runs all checks at the same time and prints one line
 * for each, with the output of those that failed. Each command runs in a shell at the root, with
 * the installed tools first on the PATH. A failed check doesn't stop the others, but any failure
 * makes the exit code 1.
 */
import { spawn } from "node:child_process";
import { resolve } from "node:path";
import { makeTranslations } from "./make-i18n-translations.ts";
import { getSupportedLanguageCodes } from "./supported-languages.ts";

const root = resolve(import.meta.dirname, "..");

const checks: Record<string, string> = {
  format: "prettier --check --cache --log-level=warn .",
  lint: "oxlint --quiet",
  imports: "node --import tsx scripts/check-imports.ts",
  "types of the page": "tsc -p src",
  "types of the programs": "tsc -p .",
  queries: "npm run --silent check:query-returns",
  translations: "npm run --silent check-translation-completeness",
  "unused code": "knip --no-progress",
};

function run(command: string) {
  return new Promise<{ passed: boolean; output: string }>((resolveRun, reject) => {
    const output: Buffer[] = [];
    const child = spawn(command, {
      cwd: root,
      shell: true,
      env: { ...process.env, PATH: `${root}/node_modules/.bin:${process.env.PATH}` },
    });
    child.stdout.on("data", (chunk: Buffer) => output.push(chunk));
    child.stderr.on("data", (chunk: Buffer) => output.push(chunk));
    child.on("error", reject);
    // "close" comes after both streams have ended, so no output is lost. A child ended by a signal
    // has the code null and counts as failed.
    child.on("close", (code) =>
      resolveRun({ passed: code === 0, output: Buffer.concat(output).toString() }),
    );
  });
}

// Nobody may write the generated files while others read them.
makeTranslations(root, getSupportedLanguageCodes());
const routes = await run("react-router typegen");
const results = await Promise.all(
  Object.entries(checks).map(async ([name, command]) => ({ name, ...(await run(command)) })),
);
// Put in front so that a failed type generation is shown first and counts for the exit code.
results.unshift({ name: "routes", ...routes });
for (const { name, passed, output } of results) {
  console.log(`${passed ? "✓" : "✗"} ${name}`);
  if (!passed) console.log(output);
}
process.exitCode = results.every((result) => result.passed) ? 0 : 1;
