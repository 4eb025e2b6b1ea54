import { createHash } from "node:crypto";

export type Place = (string | number)[];

/** Gives a number from 0 to 1 for a place in a run. The same seed gives the same numbers. */
export const createSeededDice =
  (seed: number) =>
  (...place: Place): number => {
    const text = JSON.stringify([seed, ...place]);
    return createHash("sha256").update(text).digest().readUInt32BE() / 2 ** 32;
  };
