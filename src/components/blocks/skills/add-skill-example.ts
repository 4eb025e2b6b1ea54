/** Installs a skill that is there for everybody. */
export const ADD_SKILL_EXAMPLE_COMMAND =
  "/add-skill https://github.com/Velquin/extensions/tree/main/skills/code-review";
