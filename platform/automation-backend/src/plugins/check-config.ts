/*
 * Lays the given values over a plugin's defaults and checks the result against its schema. The
 * problems of all fields are collected before anything is thrown, so one refusal tells them
 * together. Values that the schema doesn't name are passed on as they are.
 */
import { refuse } from "../read-checked.ts";
import type { ConfigSchema } from "../store/automation.ts";

type Config = Record<string, unknown>;

/**
 * Neither number test converts: the text "5" fails both, and so do NaN and Infinity.
 */
const TYPES: Record<string, [isOne: (value: unknown) => boolean, name: string]> = {
  integer: [Number.isInteger, "a whole number"],
  number: [Number.isFinite, "a number"],
  boolean: [(value) => typeof value === "boolean", "true or false"],
  string: [(value) => typeof value === "string", "a text"],
};

/** The values for a plugin's program, with its own where the user has chosen none. */
export function checkConfig({ properties, required }: ConfigSchema, given: Config): Config {
  const known = Object.entries(properties);
  const defaults = known.filter(([, property]) => property.default !== undefined);
  const config = {
    ...Object.fromEntries(defaults.map(([name, property]) => [name, property.default])),
    ...given,
  };
  // Looks at the merged values, so a default is enough for a required field.
  const missing = required
    .filter((name) => !Object.hasOwn(config, name))
    .map((name) => [name, `"${name}" is missing.`] as const);
  const wrong = known.flatMap(([name, { type = "string", enum: choices }]) => {
    if (!Object.hasOwn(config, name)) return [];
    const value = config[name];
    // Choices replace the check of the type. The comparison is strict: "1" doesn't match a choice
    // of 1.
    if (choices) {
      const isChoice = choices.some((choice) => choice === value);
      return isChoice ? [] : [[name, `"${name}" has to be one of ${choices.join(", ")}.`] as const];
    }
    // A type that isn't in the table accepts any value. Asking for own properties keeps a type
    // named "toString" from finding an inherited method.
    const [isOne, wanted] = (Object.hasOwn(TYPES, type) && TYPES[type]) || [() => true, ""];
    return isOne(value) ? [] : [[name, `"${name}" has to be ${wanted}.`] as const];
  });
  const problems = [...missing, ...wrong];
  if (problems.length === 0) return config;
  throw refuse(
    problems.map(([name, message]) => ({ field: `config.${name}`, code: "value_error", message })),
  );
}
