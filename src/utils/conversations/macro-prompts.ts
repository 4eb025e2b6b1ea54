/*
 * Holds ready-made requests to an agent, each filed under a translation key. The key can serve to
 * look up a label in the user's language, while the request itself is English text kept here and
 * is the same in every language. Longer requests are put together line by line when the module
 * loads, so what is exported are finished strings with nothing left to fill in. They speak of "the
 * current directory" or "this repository" without naming one, so they make sense only where the
 * agent already works in a repository.
 */
import { I18nKey } from "#/i18n/declaration.ts";

/**
 * Joins with line breaks and adds none at the end. An empty string among the arguments therefore
 * becomes a blank line between paragraphs, and lines that begin with "* " form a list.
 */
const lines = (...text: string[]) => text.join("\n");

/** What an empty conversation offers to begin with. */
export const MACRO_PROMPTS = {
  [I18nKey.INCREASE_TEST_COVERAGE]: lines(
    "I want to increase the test coverage of the repository in the current directory.",
    "",
    "Please investigate the repo to figure out what language is being used, and where tests are located, if there are any.",
    "",
    "If there are no tests already in the repo, add a very basic test, using typical testing strategies for the language involved.",
    "",
    "If there are existing tests, find a function or method which lacks adequate unit tests, and add unit tests for it. Be sure to respect the projects existing test structures.",
    "",
    "Make sure the tests pass before you finish.",
  ),
  [I18nKey.AUTO_MERGE_PRS]:
    "Please add a GitHub action to this repository which automatically merges pull requests from Dependabot so long as the tests are passing.",
  [I18nKey.FIX_README]: lines(
    "Please look at the README and make the following improvements, if they make sense:",
    "* correct any typos that you find",
    "* add missing language annotations on codeblocks",
    "* if there are references to other files or other sections of the README, turn them into links",
    "* make sure the readme has an h1 title towards the top",
    "* make sure any existing sections in the readme are appropriately separated with headings",
    "",
    "If there are no obvious ways to improve the README, make at least one small change to make the wording clearer or friendlier",
  ),
  [I18nKey.CLEAN_DEPENDENCIES]: lines(
    "Examine the dependencies of the current codebase. Make sure you can run the code and any tests.",
    "",
    "Then run any commands necessary to update all dependencies to the latest versions, and make sure the code continues to run correctly and the tests pass. If changes need to be made to the codebase, go ahead and make those changes. You can look up documentation for new versions using the browser if you need to.",
    "",
    "If a particular dependency update is causing trouble (e.g. breaking changes that you can't fix), you can revert it and send a message to the user explaining why.",
    "",
    "Additionally, if you're able to prune any dependencies that are obviously unused, please do so. You may use third party tools to check for unused dependencies.",
  ),
};
